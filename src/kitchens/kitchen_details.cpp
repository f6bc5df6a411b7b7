/*
 * Applies an upgrade's lock when a kitchen starts, and carries out actions that change animators,
 * plates and their food. The components share no state with one another.
 */
#include "kitchens/kitchen_details.h"

#include "engine/scene/routine.h"
#include "levelplay/serving/customer_food_serve_handle.h"
#include "levelplay/stations/states.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(LockCover)
DEFINE_COMPONENT(MachineAnimationEvents)
DEFINE_COMPONENT(PlatePulse)
DEFINE_COMPONENT(DecorativePlate)
DEFINE_COMPONENT(RiceJoiner)

void LockCover::onStart() {
    const bool isLocked = item->currentStatus < opensAt;
    object().setActive(isLocked);
    if (covered) covered->setEnabled(!isLocked);
}

void MachineAnimationEvents::SpeedController() {
    const Item* item = object().getInParents<Item>();
    const int seconds = item ? item->CookTime : 0;
    // A cook time of 4 gives speed 2 and one of 6 gives 1.3. Any other gives 2.9, including the 0
    // used when no Item is found.
    object().need<Animator>().speed = seconds == 4 ? 2 : seconds == 6 ? 1.3f : 2.9f;
}

void PlatePulse::PlateAnime() {
    if (!IsAnimated && CommanClickAnime->is(States::Idle)) {
        CommanClickAnime->play(States::ClickAnimation);
        IsAnimated = true;
    }
    after(*this, 1, [this] { IsAnimated = false; });
}

void DecorativePlate::AnimaetionPlateDesble() {
    // The flag is read when the delay ends, so a change made in the meantime still counts.
    after(*this, .1, [this] {
        if (IsAnimationPlateOff) AnimationPlate->scale = {0, 0};
    });
}

// The shrimp plate is looked up first, so a refused tap leaves the cooker's rice where it is.
void RiceJoiner::RiceOnPlate() {
    Animator* plate = firstIn(station->Plates, "ShrimpOnPlate");
    if (!plate) return CustomerFoodServeHandle::InvalidClickPreafabSpawn(object());
    if (Animator* rice = firstIn(cooker->Plates, States::ItemInPlate)) rice->play(States::Idle);
    if (!station->MainItemInPlateSound.empty()) SoundManager::PlayGameplayAudios(station->MainItemInPlateSound);
    put(*plate, States::RawItemOnPlate, station->RawItemCode);
}

}  // namespace vantorel
