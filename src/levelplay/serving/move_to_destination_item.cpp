/*
 * Serves a finished dish by tap or by the auto-serve booster, and throws it away on repeated taps.
 * Both ways of serving go through FindAndServePlateItem, which claims an order entry, sends off a
 * copy and clears the original. Delivery depends on a timer and not on the copy's animation. The
 * time in landing_ blocks the next serving until the flight is over.
 */
#include "levelplay/serving/move_to_destination_item.h"

#include "core/diagnostics/debug_class.h"
#include "engine/loading/scenes.h"
#include "engine/motion/animator.h"
#include "engine/scene/game.h"
#include "engine/scene/world.h"
#include "engine/sprites/sprite.h"
#include "levelplay/driver/game_controller.h"
#include "levelplay/serving/customer_food_serve_handle.h"
#include "levelplay/serving/serving_sounds.h"
#include "levelplay/stations/auto_machine.h"
#include "levelplay/stations/dustbin.h"
#include "levelplay/stations/plates.h"
#include "levelplay/stations/states.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(MoveToDestinationItem)

static constexpr float FlightSeconds = .45f;

bool MoveToDestinationItem::CanServe() const {
    // A dish that lies on a bin mover in its waiting state can't be served, nor can one whose
    // animator is idle.
    const auto* bin = object().get<Dustbin_Mover>();
    return running() && isInteractable && !IsItemMoving() && !(bin && bin->isWaiting) &&
           !object().need<Animator>().is(States::Idle);
}

bool MoveToDestinationItem::IsItemMoving() const { return gameClock().realTime < landing_; }

bool MoveToDestinationItem::FindAndServePlateItem() {
    // Has to come before the search: finding an entry claims it, and a claim without a flight
    // would leave the customer waiting for a dish that never comes.
    if (!CanServe() || !CustomerFoodServeHandle::instance) return false;
    TotalCoinsForFood* entry = CustomerFoodServeHandle::instance->FindItemWhoNeedsIT(object().name);
    if (!entry) return false;

    const auto* station = object().getInParents<KitchenStation>();
    // Flies before the original is cleared, because the copy is made from its present look.
    fly(*entry, ServingState == SetServingState::NoPlate || (station && station->IsPlatedisable));
    clear(object().need<Animator>());
    SoundManager::PlayGameplayAudios(ServingSounds::food_serve_tap);
    if (station && !station->ExtraServeSound.empty()) SoundManager::PlayGameplayAudios(station->ExtraServeSound);
    return true;
}

/// A timer serves the customer. The flying copy is only for show.
void MoveToDestinationItem::fly(TotalCoinsForFood& entry, bool withoutPlate) {
    DebugClass::DebugNormalMessage("MoveToDestinationNew-" + object().name + "," + object().id());
    landing_ = gameClock().realTime + FlightSeconds;
    auto* customer = entry.object().getInParents<CustomerMaster>();
    // The timer belongs to the customer. The entry is held by a Ref and checked, since it may be
    // gone after .45 seconds.
    afterReal(*customer, FlightSeconds, [customer, served = Ref<TotalCoinsForFood>(&entry)] {
        if (served) customer->serve(*served);
    });
    // An automatic machine starts its next round when the dish lands, not when it leaves.
    if (auto* machine = object().getInParents<AutoMachine>(); machine && machine->isAutoStart)
        afterReal(*machine, FlightSeconds, [machine] { machine->SpawnTimer(); });

    // Ends a running pulse, so that the copy doesn't inherit a swollen scale.
    pulse_.complete();
    Object& dish = copy(object(), CustomerFoodServeHandle::instance->object(), "Dish");
    dish.setWorldPosition(object().worldPosition());
    auto& copied = dish.need<MoveToDestinationItem>();
    // The copy carries this component too, and mustn't serve a second time.
    copied.setEnabled(false);
    if (withoutPlate)
        for (const auto& picture : copied.ServingDishSprite) picture->setActive(false);
    // Reuses the dish's sorting group if it has one, so that its pictures are ordered together.
    auto* sorting = dish.get<SortingGroup>();
    (sorting ? *sorting : dish.add<SortingGroup>()).order = 60;
    create("levelplay/serve_trail", dish);
    jumpTo(dish, entry.object().worldPosition(), .32f, FlightSeconds).ease(Ease::Linear).realTime();
    scaleTo(dish, .7f, FlightSeconds).ease(Ease::Linear).realTime().then([&dish] { destroy(dish); });
}

bool MoveToDestinationItem::takes(const Touch& touch) const {
    const auto* machine = object().getInParents<AutoMachine>();
    // A machine with sequential serving leaves its dishes untappable one by one.
    return !(machine && machine->allowSequentialServing) && InputButton::takes(touch);
}

void MoveToDestinationItem::pulse() {
    pulse_.complete();
    pulse_ = punch(object(), object().scale, object().scale * .08f, .25f, 2);
}

void MoveToDestinationItem::onTap() {
    pulse();
    // The pulse answers each tap, but serving and refusal wait for the pause after the last
    // accepted tap. Refused dishes start that pause as well.
    double now = gameClock().realTime;
    if (now < nextTap_) return;
    nextTap_ = now + MultiTap::NextTouchTime;
    if (!FindAndServePlateItem()) CustomerFoodServeHandle::InvalidClickPreafabSpawn(object());
}

void MoveToDestinationItem::onRelease(const Touch& touch) {
    InputButton::onRelease(touch);
    taps_.count(*this, [this] {
        auto* station = object().getInParents<KitchenStation>();
        // Checked when the taps are complete, because the dish may have changed since the first
        // one.
        if (isInteractable && station) station->RemoveToDestbin(object().need<Animator>());
    });
}

void MoveToDestinationItem::forgetTaps() {
    taps_.forget();
    // If the first tap of a double tap served the dish, the second one gives no feedback.
    if (!object().need<Animator>().is(States::Idle)) nextTap_ = landing_;
}

void MoveToDestinationItem::onUpdate(float seconds) {
    const GameController* level = GameController::instance.get();
    // The countdown stands in the last condition, so it runs only while the booster is on and the
    // level is not over.
    if (!level || !level->AutoServeBooster || level->IsGameCompleted || (nextAutoServe_ -= seconds) > 0) return;
    FindAndServePlateItem();
    // The wait starts again whether or not a customer wanted the dish. InstaCookBooster halves it.
    nextAutoServe_ = level->InstaCookBooster ? .3f : .6f;
}

}  // namespace vantorel
