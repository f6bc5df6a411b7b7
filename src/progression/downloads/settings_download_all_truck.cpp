/*
 * Draws a settings row by polling the batch download instead of listening to it: refresh runs
 * every half second, and at once after a tap or a language change. Enabling the row hides the
 * floating card, and disabling it asks the card to show again. The batch's instance decides
 * between the button and the progress bar.
 */
#include "progression/downloads/settings_download_all_truck.h"

#include "leveldata/content/asset_bundle_downloader.h"
#include "leveldata/content/common_download_popups.h"
#include "progression/downloads/all_truck_downloader_pop.h"
#include "progression/downloads/download_messages.h"

namespace vantorel {

DEFINE_COMPONENT(SettingsDownloadAllTruck)

bool SettingsDownloadAllTruck::IsDownloadingAllTruck() {
    // Turns false during the closing animation after a full run, although the instance still
    // exists.
    return AllTruckDownloaderPop::instance && !AllTruckDownloaderPop::instance->isDownloadProcessDone;
}

void SettingsDownloadAllTruck::DownloadAllTruckFromSettings() {
    // A card that is still closing also blocks a new start, until it has destroyed itself.
    if (NoDownloadLeft || AllTruckDownloaderPop::instance || !checkContentIsReachable()) return;
    AllTruckDownloaderPop::start();
    hideCard();
    refresh();
}

void SettingsDownloadAllTruck::onWake() {
    // Kept before refresh moves the caption to 0, as the original height couldn't be read back
    // afterwards.
    captionHeight_ = DownloadCaption->object().position.y;
    state<LocalizationManager>().LanguageChanged.listen(*this, [this] { refresh(); });
}

void SettingsDownloadAllTruck::onEnable() {
    hideCard();
    poll();
}

void SettingsDownloadAllTruck::onDisable() {
    if (const auto& card = AllTruckDownloaderPop::instance) card->showAgain();
}

/// This row shows the progress itself, and the card would cover the other games beside the settings.
void SettingsDownloadAllTruck::hideCard() {
    if (const auto& card = AllTruckDownloaderPop::instance) card->HidePop();
}

Routine SettingsDownloadAllTruck::poll() {
    while (true) {
        refresh();
        co_await realSeconds(.5);
    }
}

void SettingsDownloadAllTruck::refresh() {
    const AllTruckDownloaderPop* running = AllTruckDownloaderPop::instance.get();
    NoDownloadLeft = AssetBundleDownloader::missingTrucks().empty();
    // The card outlives its last download by a closing animation, so its existence alone doesn't
    // mean that something is loading.
    const bool isDownloading = running && !NoDownloadLeft;
    DownloadAllButton->setActive(!NoDownloadLeft && !running);
    DownloadIcon->setActive(!NoDownloadLeft);
    doneMark->setActive(NoDownloadLeft);
    DownloadSize->object().setActive(!NoDownloadLeft);
    DownloadCaption->object().position.y = NoDownloadLeft ? 0 : captionHeight_;  // centred when it stands alone
    DownloadTextThemeChanger->SetTheme(NoDownloadLeft ? 1 : 0);
    DownloadCaption->text = NoDownloadLeft  ? GetLocalizedString("All Downloaded")
                            : isDownloading ? GetLocalizedString("Downloading")
                                            : GetLocalizedString("Download");

    Filler->object().setActive(isDownloading);
    if (isDownloading)
        Filler->riseTo(running->progress());
    else
        Filler->set(0);

    // A running batch keeps the size from its start, so the text doesn't shrink as trucks arrive.
    const float size =
        running ? running->truckDownloadSizeWhenStartedDownloading : AllTruckDownloaderPop::remainingSize();
    // A sum of 0, as when no missing truck has a published pack, is shown as .5 MB.
    DownloadSize->text = downloadSizeText(size == 0 ? .5f : size);
}

}  // namespace vantorel
