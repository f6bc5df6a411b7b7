/*
 * Opens one of two choice popups for a truck, fills in the sizes as the answers arrive, and turns
 * a tap into a download. open keeps the truck, its starter and the popup; ClosePanel clears
 * shown_, so a popup in shown_ still waits for its answer. A choice first closes the popup, then
 * checks the connection, and hands the start to the device space check. The progress popup is
 * opened and closed here too, and fillerClosed reports its end.
 */
#include "progression/downloads/download_small_choice_pop.h"

#include <algorithm>
#include <string>
#include <utility>

#include "core/services/device_space.h"
#include "engine/scene/world.h"
#include "leveldata/content/asset_bundle_downloader.h"
#include "leveldata/content/common_download_popups.h"
#include "leveldata/content/my_asset_bundle_file_size.h"
#include "leveldata/trucks_level_maintain.h"
#include "progression/downloads/all_truck_downloader_pop.h"
#include "progression/downloads/download_messages.h"
#include "ui/popups/get_popup.h"

namespace vantorel {

DEFINE_COMPONENT(TruckChoiceLook)
DEFINE_COMPONENT(TruckChoicePopup)
DEFINE_COMPONENT(TruckMismatchPopup)
DEFINE_COMPONENT(DownloadSmallChoicePop)

namespace {

std::string sizeLine(const std::string& size) { return GetLocalizedString("Size : {0}", size); }

/// A pack is never empty, so 0 means that the server named no length.
std::string answeredSizeLine(float megabytes) { return sizeLine(downloadSizeText(megabytes > 0 ? megabytes : -1)); }

}  // namespace

void DownloadSmallChoicePop::onWake() { firstWins(instance, *this); }

void DownloadSmallChoicePop::OpenPanel(int truck, TruckDownloader& downloader) {
    open(getPopup<TruckChoicePopup>(), truck, downloader);
}

void DownloadSmallChoicePop::OpenPanelMissMatched(int truck, TruckDownloader& downloader) {
    open(getPopup<TruckMismatchPopup>(), truck, downloader);
}

void DownloadSmallChoicePop::open(TruckChoiceLook& popup, int truck, TruckDownloader& downloader) {
    TruckIndex = truck;
    ActiveTruckDownloader = &downloader;
    shown_ = &popup;
    popup.truckPicture->picture = state<TrucksLevelMaintain>().GetTruckTabSprite(truck);
    popup.truckName->text = truckCaption(truck);
    askSizes(popup);
    popup.OpenPanel();
}

/// Asks at each opening, because a download may have changed what is missing.
void DownloadSmallChoicePop::askSizes(TruckChoiceLook& popup) {
    // Answers still on their way for the previous opening would otherwise write their sizes over
    // the new ones.
    thisSize_.stop();
    allSizes_.stop();
    // A choice made before the answers arrive therefore passes 0 to the space check.
    CurrentTruckFileSize = AllTruckFileSize = 0;
    TotalAreasToDownload = 0;
    const bool anyMissing = !AssetBundleDownloader::missingTrucks().empty();
    popup.allTrucksButton->interactable = anyMissing;
    popup.ThisTruckText->text = sizeLine(GetLocalizedString("Loading"));
    popup.AllTruckText->text = anyMissing ? popup.ThisTruckText->text : sizeLine(downloadSizeText(0));

    thisSize_ = MyAssetBundleFileSize::GetSingleFileSize(*this, TruckIndex, [this, &popup](float size) {
        // A negative answer is stored as 0 for the space check, while the text receives the answer
        // as it came.
        CurrentTruckFileSize = std::max(size, 0.f);
        popup.ThisTruckText->text = answeredSizeLine(size);
    });
    allSizes_ = MyAssetBundleFileSize::GetAllAreaSize(*this, [this, &popup](float total, int count) {
        AllTruckFileSize = total;
        TotalAreasToDownload = count;
        popup.AllTruckText->text = answeredSizeLine(total);
    });
}

void DownloadSmallChoicePop::ClosePanel() {
    if (!shown_) return;
    // Both members are emptied before their old values are used. A repeated close then does
    // nothing, and an action that sets a new closeButtonClickAction doesn't lose it.
    std::exchange(shown_, nullptr)->ClosePanel();
    if (const auto action = std::exchange(closeButtonClickAction, nullptr)) action();
}

void DownloadSmallChoicePop::ThisTruckDownload() {
    // The lambda copies the starter and the truck, so opening the popup for another truck can't
    // change what this choice starts.
    choose(CurrentTruckFileSize, [starter = ActiveTruckDownloader, truck = TruckIndex] {
        if (starter) starter->StartDownload(truck);
    });
}

void DownloadSmallChoicePop::AllTruckDownload() { choose(AllTruckFileSize, AllTruckDownloaderPop::start); }

void DownloadSmallChoicePop::choose(float downloadSize, std::function<void()> startDownload) {
    if (!shown_) return;  // a second tap
    // Cleared first, because ClosePanel would run it as if the player had left without a choice.
    closeButtonClickAction = nullptr;
    ClosePanel();
    if (!checkContentIsReachable()) return;
    service<DeviceSpace>().CheckDeviceSpaceFull(downloadSize, std::move(startDownload));
}

DownloadingPanelHandler& DownloadSmallChoicePop::OpenFillerPanel(int truck) {
    auto& panel = getPopup<DownloadingPanelHandler>();
    // A panel that is already open is left as it is, because show would set its bar back to 0.
    if (!panel.isOpen()) panel.show(truck);
    return panel;
}

void DownloadSmallChoicePop::CloseFillerPanel() {
    auto* panel = builtPopup<DownloadingPanelHandler>();
    // When the player has closed the panel already, fillerClosed isn't raised.
    if (!panel || !panel->isOpen()) return;
    panel->ClosePanel();
    fillerClosed.raise(TruckIndex);
}

}  // namespace vantorel
