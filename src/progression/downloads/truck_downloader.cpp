#include "progression/downloads/truck_downloader.h"

#include <string>
#include <utility>

#include "core/store/sprefs.h"
#include "leveldata/content/asset_bundle_downloader.h"
#include "leveldata/truck_downloads.h"
#include "progression/downloads/all_truck_downloader_pop.h"
#include "progression/downloads/download_messages.h"
#include "progression/downloads/download_small_choice_pop.h"
#include "progression/downloads/downloading_panel_handler.h"

namespace vantorel {

DEFINE_COMPONENT(TruckDownloader)

namespace {

/// Runs on the choice popup's controller, because the list may switch off or reuse the card that started it. The player
/// may close the popup at any time. The download then goes on, and the next one for this truck joins it.
Routine Download(DownloadSmallChoicePop& choice, int truck, Ref<TruckDownloader> starter) {
    DownloadingPanelHandler& panel = choice.OpenFillerPanel(truck);
    const Transfer transfer = AssetBundleDownloader::queueTruck(truck);
    transfer.then(lastingHost(), [truck](const TransferResult& result) {
        if (result) SPrefs::DeleteKey(std::to_string(truck) + TruckDownloads::TruckUnlockMissMatchedSuffix);
    });
    while (true) {
        panel.IncreaseGreenFiller(transfer.progress());
        if (transfer.done()) break;
        co_await nextFrame();
        if (!panel.isOpen()) co_return;
    }
    const bool arrived = bool(transfer.result());
    if (arrived) co_await panel.celebrate();
    choice.CloseFillerPanel();
    co_await panel.untilClosed();
    if (!arrived)
        showDownloadError(AssetBundleDownloader::lastErrorOf(truck));
    else if (starter)
        starter->TruckDownloaded.raise(truck);
}

}  // namespace

void TruckDownloader::offer(int truck, std::function<void()> panelCloseAction, bool forMissMatched) {
    if (AllTruckDownloaderPop::instance) return DownloadAlreadyRunningPop::show(object(), DownloadAlreadyRunning);
    if (!checkContentIsReachable()) return;
    DownloadSmallChoicePop& choice = *DownloadSmallChoicePop::instance;
    choice.closeButtonClickAction = std::move(panelCloseAction);
    if (forMissMatched)
        choice.OpenPanelMissMatched(truck, *this);
    else
        choice.OpenPanel(truck, *this);
}

void TruckDownloader::StartDownload(int truck) {
    if (!AllTruckDownloaderPop::instance) Download(*DownloadSmallChoicePop::instance, truck, this);
}

}  // namespace vantorel
