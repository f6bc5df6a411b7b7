/*
 * Takes a list of the missing trucks when it wakes and downloads them in order, while a card shows
 * the current one. The object registers itself in a static instance, which tells other code that a
 * batch exists, and destroys itself after the last truck or the first failure. Scene and level
 * panel events only hide or open the card, and the coroutine goes on either way. Each scale
 * animation of the card begins with restartAnimation, so a new one replaces the one before.
 */
#include "progression/downloads/all_truck_downloader_pop.h"

#include <algorithm>
#include <vector>

#include "core/game_delegates.h"
#include "engine/loading/scenes.h"
#include "engine/scene/world.h"
#include "engine/view/hidden.h"
#include "leveldata/content/asset_bundle_downloader.h"
#include "leveldata/content/my_asset_bundle_file_size.h"
#include "leveldata/content/pack_cache.h"
#include "leveldata/trucks_level_maintain.h"
#include "progression/downloads/download_messages.h"
#include "progression/downloads/downloading_panel_handler.h"
#include "progression/map/main_ui_holder.h"

namespace vantorel {

DEFINE_COMPONENT(AllTruckDownloaderPop)

namespace {

constexpr float WayAside = 298, SlideSeconds = .25f;

bool isOnMap() { return state<Scenes>().name() == "LevelScene"; }
bool isMapCovered() { return MainUIHolder::instance && !MainUIHolder::instance->isShown(); }

}  // namespace

void AllTruckDownloaderPop::start() {
    if (!instance) create("progression/downloads/all_trucks", world().kept());
}

float AllTruckDownloaderPop::remainingSize() {
    int64_t bytes = 0;
    // A missing truck without a published pack adds nothing to the sum.
    for (const int truck : AssetBundleDownloader::missingTrucks())
        if (const PackInfo* pack = state<PackCache>().published(AssetBundleDownloader::packName(truck)))
            bytes += pack->size;
    return roundedSize(megabytes(bytes));
}

float AllTruckDownloaderPop::progress() const {
    // The current truck counts as a fraction: with 4 trucks, 1 done and half of the next loaded,
    // this gives 1.5 / 4 = .375. The lower bound of 1 avoids a division by zero when nothing was
    // missing.
    return (float(DownloadedTrucks) + truckProgress_) / float(std::max(1, TotalTrucksToDownload));
}

void AllTruckDownloaderPop::onWake() {
    // A second copy leaves here, before it listens to events or starts downloads of its own.
    if (!firstStays(instance, *this)) return;
    nameColour_ = TruckNameText->colour;
    GameDelegates::onLevelPanelOpen().listen(*this, [this] {
        isLevelStartOpen_ = true;
        HidePop();
    });
    GameDelegates::onLevelPanelClose().listen(*this, [this] {
        isLevelStartOpen_ = false;
        showAgain();
    });
    state<Scenes>().loaded.listen(*this, [this](const std::string&) {
        isLevelStartOpen_ = false;
        isOnMap() ? OpenPop() : HidePop();
    });
    // Starts at zero, so that OpenPop grows the card from nothing.
    Panel->scale = {};
    OpenPop();
    downloadAll();
}

void AllTruckDownloaderPop::onLateUpdate(float) {
    ProgressText->text = downloadPercentText(MyFiller->value());

    // Over the map the card stands beside the balances. A popup would reach there, so the card moves to the edge.
    const float step = gameClock().realDelta / SlideSeconds;
    // Moves at most one step towards the target. A frame of .05 s gives a step of .2, so the whole
    // slide takes .25 s.
    const float aside = std::clamp(isMapCovered() ? 1.f : 0.f, aside_ - step, aside_ + step);
    // Adds only the change, so the panel keeps its own starting position and comes back to it.
    Panel->position.x += (aside - aside_) * WayAside;
    aside_ = aside;
}

Routine AllTruckDownloaderPop::downloadAll() {
    const std::vector<int> trucks = AssetBundleDownloader::missingTrucks();
    TotalTrucksToDownload = int(trucks.size());
    truckDownloadSizeWhenStartedDownloading = remainingSize();
    if (!trucks.empty()) showTruck(trucks.front());
    co_await realSeconds(.5);

    for (const int truck : trucks) {
        if (!AssetBundleDownloader::isReady(truck)) {  // its last key may have fetched it since
            // A truck skipped here isn't counted, so isDownloadProcessDone stays false at the end.
            if (!contentServer().isReachable()) continue;
            showTruck(truck);
            co_await AssetBundleDownloader::DownloadTruck(
                truck, {}, [this](float part) { MyFiller->riseTo(truckProgress_ = part); });
            if (!AssetBundleDownloader::isReady(truck)) {
                OnDownloadFailed(AssetBundleDownloader::lastErrorOf(truck));
                break;
            }
            // Lets the bar catch up before the next showTruck sets it back to 0.
            co_await until([this] { return MyFiller->hasArrived(); });
        }
        DownloadedTrucks++;
        // Nothing suspends between the count and this reset, so progress() is never read with the
        // same truck counted twice.
        truckProgress_ = 0;
        if (!isPopupOpen) continue;
        showSuccess();
        co_await animation_;
    }
    // Set before the closing animation, during which the instance still exists.
    isDownloadProcessDone = DownloadedTrucks == TotalTrucksToDownload;
    co_await DestroyPop();
}

void AllTruckDownloaderPop::OnDownloadFailed(TransferError error) {
    if (isOnMap()) showDownloadError(error);
    // At least one truck was missing, so 0 differs from the total and the batch doesn't pass as
    // done.
    DownloadedTrucks = 0;
    GameDelegates::RaiseOnTruckDownloadFail();
}

// ---- the card

void AllTruckDownloaderPop::showTruck(int truck) {
    truckPicture->picture = state<TrucksLevelMaintain>().GetTruckTabSprite(truck);
    TruckNameText->text = truckNumberText(truck);
    MyFiller->set(0);
}

/// Stops the running animation, which may have left the name enlarged or green.
Sequence AllTruckDownloaderPop::restartAnimation() {
    animation_.kill();
    TruckNameText->object().scale = {1, 1};
    TruckNameText->colour = nameColour_;
    const Sequence next(*this);
    // The caller appends its steps to this same sequence, so the next kill reaches them too.
    animation_ = next.realTime();
    return next;
}

void AllTruckDownloaderPop::OpenPop() {
    isPopupOpen = true;
    setHidden(*Panel, false);
    restartAnimation()
        .append(scaleTo(*Panel, 1.1f, .25f))
        .append(scaleTo(*Panel, .95f, .25f))
        .append(scaleTo(*Panel, 1, .25f));
}

void AllTruckDownloaderPop::HidePop() {
    isPopupOpen = false;
    // Needed only to stop what is running, which would otherwise go on scaling the card after it
    // was hidden.
    restartAnimation();
    Panel->scale = {};
    setHidden(*Panel, true);
}

void AllTruckDownloaderPop::showAgain() {
    if (isOnMap() && !isLevelStartOpen_) OpenPop();
}

void AllTruckDownloaderPop::showSuccess() {
    Object& name = TruckNameText->object();
    restartAnimation()
        .append(scaleTo(*Panel, 1.1f, .1f))
        .join(scaleTo(name, 1.1f, .2f))
        .join(colourTo(*TruckNameText, Colour::hex(0x00FF00), .2f))
        .append(scaleTo(*Panel, .95f, .1f))
        .join(scaleTo(name, 1, .2f))
        .join(colourTo(*TruckNameText, nameColour_, .2f))
        .append(scaleTo(*Panel, 1.05f, .1f))
        .append(scaleTo(*Panel, 1, .1f));
}

Routine AllTruckDownloaderPop::DestroyPop() {
    restartAnimation().append(scaleTo(*Panel, 1.2f, .1f)).append(scaleTo(*Panel, 0, .1f));
    co_await animation_;
    destroy(object());
}

}  // namespace vantorel
