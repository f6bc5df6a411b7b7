#include "social/friends/new_profile_pic_script.h"

#include "core/diagnostics/debug_class.h"
#include "core/online/internet.h"
#include "core/waiting.h"
#include "engine/assets/bitmaps.h"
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
    if (now >= hourBegan + Hour) hourBegan = now, bytes = 0;
    return bytes < MostInHour;
}

void NewProfilePicScript::LoadImageUsingTask(const std::string& url, bool isOfStranger) {
    if (url == url_ && download_.running()) return;
    url_ = url;
    auto& photos = state<ProfilePhotos>();
    if (!isPhotoAddress(url) || InternetConnection::IsInternetOff() || photos.failed.contains(url)) return show({});
    if (const auto known = photos.loaded.find(url); known != photos.loaded.end()) return show(known->second);
    if (isOfStranger && !photos.mayLoadOfStrangers()) return show({});
    show({}, true);
    download_ = download(url);
}

Routine NewProfilePicScript::download(std::string url) {
    const Transfer transfer = contentServer().getText(url, ProfilePhotos::LargestFile, isPhotoAddress);
    transfer.then(lastingHost(), [](const TransferResult& result) {  // also after the row has scrolled out of view
        state<ProfilePhotos>().bytes += result ? int64_t(result.text.size()) : ProfilePhotos::LargestFile;
    });
    co_await untilOrAtMost(ProfilePhotos::Timeout, [&] { return transfer.done(); });
    transfer.abort();  // does nothing when it has ended

    PictureName photo;
    if (transfer.result()) photo = co_await state<Bitmaps>().add(transfer.result().text, LongestSide, LongestKept);
    if (photo.empty()) {
        DebugClass::DebugErrorMessage("MediaUrl Error: " + std::string(nameOf(transfer.result().error)));
        state<ProfilePhotos>().failed.insert(url);
    } else {
        state<ProfilePhotos>().loaded.emplace(url, photo);
    }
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
