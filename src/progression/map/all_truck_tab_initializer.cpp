/*
 * Fills the list of all trucks and handles taps on its cards. stateOf() derives a card's status
 * from the last unlocked truck and the downloaded content, and InitTruckTabButton() draws the
 * whole card from that status. For a new truck, the list first opens with its card still locked,
 * and showUnlocked() then reveals it. Finished downloads redraw the open list, while a closed one
 * is filled again when it opens.
 */
#include "progression/map/all_truck_tab_initializer.h"

#include <algorithm>
#include <utility>

#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/motion/tween.h"
#include "engine/scene/game.h"
#include "engine/scene/world.h"
#include "leveldata/content/asset_bundle_downloader.h"
#include "leveldata/truck_packs.h"
#include "leveldata/trucks_level_maintain.h"
#include "progression/downloads/all_truck_downloader_pop.h"
#include "progression/downloads/download_messages.h"
#include "progression/downloads/download_small_choice_pop.h"
#include "progression/map/key_storage_controller.h"
#include "progression/map/levels_and_truck_view_controller.h"
#include "progression/map/not_enough_keys_popup_controller.h"
#include "progression/progress_sounds.h"
#include "progression/truck_level_configs.h"
#include "ui/language/localization.h"
#include "ui/popups/toast_message_controller.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(MyTruckButton)
DEFINE_COMPONENT(AllTruckTabInitializer)

namespace {

constexpr float ActiveScale = 1.1f;
constexpr const char* ComingSoon = translatable("Coming soon!");

/// Returns the card to scroll to, so that the truck is the third in view.
int firstCardFor(int truck) { return std::max(0, truck - 3); }

}  // namespace

// ---- one truck's card

void MyTruckButton::InitTruckTabButton(int truck, TruckTabButtonState status) {
    using enum TruckTabButtonState;
    truck_ = truck;
    state_ = status;
    const auto& trucks = vantorel::state<TrucksLevelMaintain>();
    // A truck that starts after level 10 and ends at 22 has 12 levels, shown as "11-22".
    const int start = trucks.CurrentTruckStart(truck), levels = trucks.CurrentTruckLevelsEnd(truck) - start;
    const bool isLocked = status == Locked;

    card->picture = isLocked ? "panel_card#locked" : status == Active ? "panel_card#selected" : "panel_card#normal";
    TruckImage->picture = trucks.GetTruckTabSprite(truck);
    TruckImage->grey = KeyImage->grey = isLocked ? 1 : 0;
    TruckImage->colour.a = status == Download ? .5f : 1;
    TruckNameText->text = std::to_string(truck) + " " + trucks.CurrentTruckName(truck);
    serves->text = GetLocalizedString(trucks.whatTruckServes(truck));
    const bool isPublished = service<TruckPacks>().isPublished(truck);
    const std::string range = std::to_string(start + 1) + "-" + std::to_string(start + levels);
    TruckLimitText->text = isPublished ? GetLocalizedString("Level", range) : GetLocalizedString(ComingSoon);
    // The download button takes the place of the level range and the key. A truck that isn't
    // published shows neither key nor button, just the text that it is coming.
    const bool offersDownload = status == Download && isPublished;
    TruckLimitText->object().setActive(!offersDownload);
    KeyImage->object().setActive(isPublished && !offersDownload);
    DownloadObj->setActive(offersDownload);
    downloader->TruckIndex = truck;
    TruckUpdater->InitAll(truck, isLocked || status == Download);  // DownloadObj has a larger button
    const std::string all = std::to_string(levels);
    // Locked trucks have no keys yet, and trucks before the active one have all of them, so the
    // stored counter matters for the active one alone.
    TruckKeysText->text = isLocked           ? "0 / " + all
                          : status == Active ? KeyStorageController::keysTextOfLastTruck()
                                             : all + " / " + all;
    // Set for every status, so that a card that was active before returns to its normal size.
    object().scale = Vec2{1, 1} * (status == Active ? ActiveScale : 1);
    LockObj->setActive(isLocked);
    TruckUnlockParticles->setActive(false);
}

void MyTruckButton::showUnlocked(TruckTabButtonState status) {
    // Must come first, because it switches the particles off and sets the scale that the animation
    // ends at.
    InitTruckTabButton(truck_, status);
    TruckUnlockParticles->setActive(true);
    SoundManager::PlayGameplayAudios(ProgressSounds::LevelCompleteSparks);
    // Puts the card at normal size and passes its previous scale as the target, so an active card
    // grows from 1 to 1.1.
    scaleTo(object(), std::exchange(object().scale, {1, 1}), .4f).ease(Ease::OutBack);
}

// The order of the checks matters. An unpublished truck can also be locked, and no number of keys
// would open it, so that is tested first. An available update is downloaded before the levels can
// be opened. The last two cases are left for a truck that still needs its download: either a
// download is already running, or the player is told to start one.
void MyTruckButton::TruckButtonClicked() {
    if (!service<TruckPacks>().isPublished(truck_))
        ToastMessageController::ShowToastMessage(ComingSoon);
    else if (state_ == TruckTabButtonState::Locked)
        NotEnoughKeysPopupController::instance->OpenPopup(truck_);
    else if (TruckUpdater->IsAvailableTruckUpdate())
        downloader->DownloadTruck();
    else if (state_ != TruckTabButtonState::Download)
        LevelsAndTruckViewController::instance->chooseFromList(truck_);
    else if (AllTruckDownloaderPop::instance)
        GenerateMessage(DownloadAlreadyRunning);
    else
        GenerateMessage(translatable("Download this Truck First"));
}

void MyTruckButton::GenerateMessage(const std::string& msg) { DownloadAlreadyRunningPop::show(object(), msg); }

// ---- the list

TruckTabButtonState AllTruckTabInitializer::stateOf(int truck) const {
    using enum TruckTabButtonState;
    const int last = SPrefs::GetInt(DBKeys::LastTruckUnlocked);
    // stillLocked_ holds back the new truck, although the save already has it as unlocked.
    if (truck > last || truck == stillLocked_) return Locked;
    if (!AssetBundleDownloader::isReady(truck)) return Download;
    return truck == last ? Active : UnLocked;
}

void AllTruckTabInitializer::openBeforeUnlocking() {
    // Call this after the unlock is stored, since it takes the last unlocked truck as the new one.
    // It must be set before the panel opens, because the cards are drawn then.
    stillLocked_ = SPrefs::GetInt(DBKeys::LastTruckUnlocked);
    OpenPanel();
}

void AllTruckTabInitializer::showUnlocked() {
    // Cleared before stateOf() is asked, which would otherwise still answer Locked.
    const int truck = std::exchange(stillLocked_, 0);
    // Rows count from 0 and trucks from 1. Without a row for the truck the animation is skipped.
    if (Object* card = list->rowOf(truck - 1)) card->need<MyTruckButton>().showUnlocked(stateOf(truck));
}

void AllTruckTabInitializer::LoadLevelScreenByCloseButton() {
    LevelsAndTruckViewController::instance->StartLoadingLevelSelection(SPrefs::GetInt(DBKeys::LastTruckUnlocked));
}

void AllTruckTabInitializer::OnBonusLevelPlayButtonClick() {
    if (TruckLevelConfigs::CheckAllLevelCompletedStatus())
        LevelsAndTruckViewController::instance->StartLoadingBonusLevel();
    else
        NotEnoughKeysPopupController::instance->openForBonusLevels();
}

void AllTruckTabInitializer::onCreated() {
    // Going back does the same as the close button, so the player lands on the levels of the last
    // unlocked truck.
    BackCloseEvent.set([this] { LoadLevelScreenByCloseButton(); });
    state<AssetBundleDownloader>().truckDownloaded.listen(*this, [this](int) {
        if (isOpen()) list->refresh();
    });
    // The popup may not exist, and then there is nothing to listen to.
    if (const auto& choice = DownloadSmallChoicePop::instance)
        choice->fillerClosed.listen(*this, [this](int truck) {
            if (isOpen()) list->scrollTo(firstCardFor(truck), .3f);
        });
}

void AllTruckTabInitializer::onOpening() {
    const bool isLocked = !TruckLevelConfigs::CheckAllLevelCompletedStatus();
    // Either the lock with its condition or the play button is visible, never both.
    BonusLevelButton->need("Lock").setActive(isLocked);
    BonusLevelButton->need("Play").setActive(!isLocked);
    BonusLevelButton->need("Condition").setActive(isLocked);
    const auto& trucks = state<TrucksLevelMaintain>();
    // The key counter runs across all trucks, so its goal is the last level of the last truck.
    KeyInfo->text = std::to_string(SPrefs::GetInt(DBKeys::BoxKeyCounter)) + " / " +
                    std::to_string(trucks.CurrentTruckLevelsEnd(trucks.TruckLength()));
    list->show(trucks.TruckLength(), [this](Object& row, int index) {
        row.need<MyTruckButton>().InitTruckTabButton(index + 1, stateOf(index + 1));
    });
    // For truck 7 the list scrolls to index 4, which is truck 5, so that 7 is third. For the first
    // three trucks it stays at 0. With all levels completed it goes to the end of the list
    // instead.
    list->scrollTo(isLocked ? firstCardFor(SPrefs::GetInt(DBKeys::LastTruckUnlocked)) : trucks.TruckLength());
}

}  // namespace vantorel
