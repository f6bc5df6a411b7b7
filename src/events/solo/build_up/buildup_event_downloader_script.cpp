/*
 * Decides whether the event's pack can be used, and otherwise offers it for download. Opening the
 * popup shows the offer and asks the server for the size. StartDownload then follows the transfer
 * frame by frame, reports the outcome to the caller's action and closes the popup. isDownloading
 * prevents a second start, and keeps CloseDownloadPanel from acting halfway.
 */
#include "events/solo/build_up/buildup_event_downloader_script.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "core/diagnostics/debug_class.h"
#include "core/store/sprefs.h"
#include "engine/scene/game.h"
#include "events/solo/build_up/buildup_event_static_variables.h"
#include "leveldata/content/my_asset_bundle_file_size.h"
#include "leveldata/content/pack_cache.h"
#include "progression/downloads/download_messages.h"
#include "ui/language/formats.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(BuildupEventDownloaderScript)

namespace {

using Event = BuildupEventStaticVariables;

}  // namespace

bool BuildupEventDownloaderScript::IsUpdateAvailable() { return SPrefs::GetInt(updateVesionKey) != 0; }
void BuildupEventDownloaderScript::UpdateVersion() { SPrefs::SetInt(updateVesionKey, 0); }

bool BuildupEventDownloaderScript::IsEventDownloaded() {
    if (!state<PackCache>().has(Event::Pack)) return false;
    if (!IsUpdateAvailable()) return true;
    // The marker is cleared together with the removal. If it stayed set, the next call would
    // delete the newly downloaded pack as well.
    state<PackCache>().remove(Event::Pack);
    UpdateVersion();
    return false;
}

void BuildupEventDownloaderScript::OpenDownloadPanel(std::function<void(bool)> action) {
    // In both cases the new action is dropped without being called.
    if (isDownloading || !checkContentIsReachable()) return;
    needTodownload->setActive(true);
    downloadRunning->setActive(false);
    completeAction = std::move(action);
    OpenPanel();
    if (!isSizeNoted) GetFileSize();
}

Routine BuildupEventDownloaderScript::GetFileSize() {
    sizeText->text = GetLocalizedString("Loading...");
    const TransferResult answer = co_await contentServer().getSize(contentUrl(Event::Pack));
    if (answer.size < 1) co_return;  // it is asked for again when the popup next opens
    // Rounded to whole megabytes but never below 1: 12.6 gives 13, and 0.4 would round to 0 but is
    // shown as 1.
    const std::string size = std::to_string(std::max(1, int(std::nearbyint(megabytes(answer.size)))));
    sizeText->text = GetLocalizedString("Download Size:{0}", GetLocalizedString("{0} MB", size));
    isSizeNoted = true;
}

void BuildupEventDownloaderScript::StartDownload() {
    if (!isDownloading) DownloadEvent();
}

Routine BuildupEventDownloaderScript::DownloadEvent() {
    isDownloading = true;
    needTodownload->setActive(false);
    downloadRunning->setActive(true);
    DebugClass::DebugNormalMessage("AssetBundle : DownloadEvent called url " + contentUrl(Event::Pack));
    const auto show = [this](float part) {
        // The text moves in whole percents, so .456 becomes 46 and then .46, while the bar gets
        // the unrounded part.
        progressText->text = shownPercent(double(std::lround(std::clamp(part, 0.f, 1.f) * 100)) / 100);
        progressBar->set(part);
    };
    const Transfer pack = state<PackCache>().download(Event::Pack);
    while (!pack.done()) {
        show(pack.progress());
        co_await nextFrame();
    }
    const TransferError error = pack.result().error;
    const bool arrived = error == TransferError::None;
    // Must run before CloseDownloadPanel, which empties the action.
    if (completeAction) completeAction(arrived);
    if (arrived) {
        show(1);
        co_await seconds(1);
    }
    // CloseDownloadPanel returns early while this is set, so it has to be cleared first.
    isDownloading = false;
    CloseDownloadPanel();
    if (!arrived) showDownloadError(error);
}

void BuildupEventDownloaderScript::CloseDownloadPanel() {
    if (isDownloading) return;
    completeAction = {};
    ClosePanel();
}

}  // namespace vantorel
