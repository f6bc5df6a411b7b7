/*
 * Loads a photo by its address, shares it among all rows through ProfilePhotos and shows it in the
 * image. LoadImageUsingTask answers from the failed and loaded addresses where it can; otherwise
 * download waits for a free place, fetches and decodes the file, and records the outcome for later
 * calls.
 */
#include "social/friends/new_profile_pic_script.h"

#include "core/diagnostics/debug_class.h"
#include "core/online/internet.h"
#include "engine/assets/bitmaps.h"
#include "engine/scene/game.h"
#include "leveldata/content/content_server.h"
#include "records/players/photo_address.h"

namespace vantorel {

DEFINE_COMPONENT(NewProfilePicScript)

namespace {
constexpr int LongestSide = 1024, LongestKept = 256;  // the largest portrait has 280 reference pixels a side
}

bool ProfilePhotos::mayLoadOfStrangers() {
    constexpr double Hour = 3600;
    const double now = gameClock().realTime;
    // The hour starts with the first call after the last one has run out. If it began at 0 and the
    // next call comes at 4000 seconds, it begins again at 4000 and lasts until 7600.
    if (now >= hourBegan + Hour) hourBegan = now, bytes = 0;
    return bytes < MostInHour;
}

void NewProfilePicScript::LoadImageUsingTask(const std::string& url, bool isOfStranger) {
    if (url == url_ && download_.running()) return;
    url_ = url;
    auto& photos = state<ProfilePhotos>();
    if (!isPhotoAddress(url) || InternetConnection::IsInternetOff() || photos.failed.contains(url)) return show({});
    // This comes before the hourly limit, so a stranger's photo that is already loaded still
    // appears when the limit is reached.
    if (const auto known = photos.loaded.find(url); known != photos.loaded.end()) return show(known->second);
    if (isOfStranger && !photos.mayLoadOfStrangers()) return show({});
    show({}, true);
    download_ = download(url);
}

Routine NewProfilePicScript::download(std::string url) {
    auto& photos = state<ProfilePhotos>();
    // A list that scrolls quickly would load all at once, and whatever else the player asks for would wait for them.
    co_await until([&photos] { return photos.running < ProfilePhotos::MostTogether; });
    photos.running++;
    const Transfer transfer = contentServer().getText(url, ProfilePhotos::LargestFile, isPhotoAddress);
    // Also after the row has scrolled out of view.
    transfer.then(lastingHost(), [&photos](const TransferResult& result) {
        photos.running--;
        // Photos of friends count too, though only those of strangers are held back. A failed
        // transfer counts as the largest file: one photo of 30,000 bytes and one failure add
        // 230,000.
        photos.bytes += result ? int64_t(result.text.size()) : ProfilePhotos::LargestFile;
    });
    afterReal(lastingHost(), ProfilePhotos::Timeout, [transfer] { transfer.abort(); });  // nothing when it has ended
    const TransferResult result = co_await transfer;

    PictureName photo;
    if (result) photo = co_await state<Bitmaps>().add(result.text, LongestSide, LongestKept);
    // Empty after a failed transfer and also when the text received gave no picture.
    if (photo.empty()) {
        DebugClass::DebugErrorMessage("MediaUrl Error: " + std::string(nameOf(result.error)));
        photos.failed.insert(url);
    } else {
        photos.loaded.emplace(url, photo);
    }
    // The component may have been given another address meanwhile. The photo is then only kept for
    // later.
    if (url == url_) show(photo);
}

void NewProfilePicScript::show(const PictureName& photo, bool loading) {
    if (imageToUpdate) {
        imageToUpdate->picture = photo;
        imageToUpdate->object().setActive(!photo.empty());
    }
    if (Loader) Loader->setActive(loading);
}

}  // namespace vantorel
