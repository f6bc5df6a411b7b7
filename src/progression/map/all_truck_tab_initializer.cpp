#include "progression/map/all_truck_tab_initializer.h"

#include <algorithm>
#include <utility>

#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "engine/motion/tween.h"
#include "engine/scene/game.h"
#include "engine/scene/world.h"
#include "leveldata/truck_packs.h"
#include "leveldata/trucks_level_maintain.h"
#include "progression/map/key_storage_controller.h"
#include "progression/map/levels_and_truck_view_controller.h"
#include "progression/map/not_enough_keys_popup_controller.h"
#include "progression/progress_sounds.h"
#include "ui/language/localization.h"
#include "ui/popups/toast_message_controller.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(MyTruckButton)
DEFINE_COMPONENT(AllTruckTabInitializer)

namespace {

constexpr float ActiveScale = 1.1f;
constexpr const char* ComingSoon = translatable("Coming soon!");

}  // namespace

// ---- one truck's card

void MyTruckButton::InitTruckTabButton(int truck, TruckTabButtonState status) {
    using enum TruckTabButtonState;
    truck_ = truck;
    state_ = status;
    const auto& trucks = vantorel::state<TrucksLevelMaintain>();
    const int start = trucks.CurrentTruckStart(truck), levels = trucks.CurrentTruckLevelsEnd(truck) - start;
    const bool isLocked = status == Locked;

    card->picture = isLocked ? "panel_card#locked" : status == Active ? "panel_card#selected" : "panel_card#normal";
    TruckImage->picture = trucks.GetTruckTabSprite(truck);
    TruckImage->grey = KeyImage->grey = isLocked ? 1 : 0;
    TruckNameText->text = std::to_string(truck) + " " + trucks.CurrentTruckName(truck);
    serves->text = GetLocalizedString(trucks.whatTruckServes(truck));
    const bool isPublished = service<TruckPacks>().IsPublished(truck);
    TruckLimitText->text = isPublished ? GetLocalizedString("Level") + " " + std::to_string(start + 1) + "-" +
                                             std::to_string(start + levels)
                                       : GetLocalizedString(ComingSoon);
    KeyImage->object().setActive(isPublished);
    const std::string all = std::to_string(levels);
    TruckKeysText->text = isLocked           ? "0 / " + all
                          : status == Active ? KeyStorageController::KeysOfLastTruck()
                                             : all + " / " + all;
    object().scale = Vec2{1, 1} * (status == Active ? ActiveScale : 1);
    LockObj->setActive(isLocked);
    TruckUnlockParticles->setActive(false);
}

void MyTruckButton::ShowUnlocked() {
    InitTruckTabButton(truck_, TruckTabButtonState::Active);
    TruckUnlockParticles->setActive(true);
    SoundManager::PlayGameplayAudios(ProgressSounds::LevelCompleteSparks);
    object().scale = {1, 1};
    scaleTo(object(), ActiveScale, .4f).ease(Ease::OutBack);
}

void MyTruckButton::TruckButtonClicked() {
    if (!service<TruckPacks>().IsPublished(truck_))
        ToastMessageController::ShowToastMessage(ComingSoon);
    else if (state_ == TruckTabButtonState::Locked)
        NotEnoughKeysPopupController::instance->OpenPopup(truck_);
    else
        LevelsAndTruckViewController::instance->StartLoadingLevelSelection(truck_);
}

// ---- the list

TruckTabButtonState AllTruckTabInitializer::StateOf(int truck) const {
    using enum TruckTabButtonState;
    const int last = MyDB::GetIntData(DBKeys::LastTruckUnlocked);
    if (truck > last || truck == stillLocked_) return Locked;
    if (!service<TruckPacks>().IsAvailableInLocal(truck)) return Download;
    return truck == last ? Active : UnLocked;
}

void AllTruckTabInitializer::OpenBeforeUnlocking() {
    stillLocked_ = MyDB::GetIntData(DBKeys::LastTruckUnlocked);
    OpenPanel();
}

void AllTruckTabInitializer::ShowUnlocked() {
    const int truck = std::exchange(stillLocked_, 0);
    if (Object* card = list->rowOf(truck - 1)) card->need<MyTruckButton>().ShowUnlocked();
}

void AllTruckTabInitializer::onOpening() {
    const auto& trucks = state<TrucksLevelMaintain>();
    KeyInfo->text = std::to_string(MyDB::GetIntData(DBKeys::BoxKeyCounter)) + " / " +
                    std::to_string(trucks.CurrentTruckLevelsEnd(trucks.TruckLength()));
    list->show(trucks.TruckLength(), [this](Object& row, int index) {
        row.need<MyTruckButton>().InitTruckTabButton(index + 1, StateOf(index + 1));
    });
    list->scrollTo(std::max(0, MyDB::GetIntData(DBKeys::LastTruckUnlocked) - 3));
}

}  // namespace vantorel
