/*
 * Flies thrown food to the dustbin in an arc and then empties the place it came from.
 * MoveToDustbinCall marks the food as waiting and queues it, onUpdate launches the front entry and
 * moves it, land puts the object back in its old place, and finish clears it. The front of
 * waiting_ belongs to the current flight until land removes it, so nothing else may take it out
 * earlier.
 */
#include "levelplay/stations/dustbin.h"

#include <algorithm>
#include <utility>

#include "engine/scene/world.h"
#include "engine/sprites/sprite.h"
#include "levelplay/driver/game_controller.h"
#include "levelplay/hud/constraint_mover.h"
#include "levelplay/stations/auto_machine.h"
#include "levelplay/stations/plates.h"
#include "levelplay/stations/states.h"
#include "levelplay/stations/station_sounds.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(Dustbin_Mover)
DEFINE_COMPONENT(ThrowInDustbin)

static constexpr int FlyingOrder = 60;

// A second request for food that is already waiting is dropped together with its callback, and so
// is one made when there is no dustbin.
void Dustbin_Mover::MoveToDustbinCall(std::function<void()> thrown) {
    if (isWaiting || !ThrowInDustbin::instance) return;
    isWaiting = true;
    ThrowInDustbin::instance->MoveToDust(*this, std::move(thrown));
}

void ThrowInDustbin::onWake() { instance = this; }

void ThrowInDustbin::MoveToDust(Dustbin_Mover& what, std::function<void()> thrown) {
    waiting_.push_back({&what, std::move(thrown)});
}

void ThrowInDustbin::onUpdate(float seconds) {
    constexpr float FlightSeconds = 1 / 3.f, Height = 2.5f;
    // Entries whose object vanished while they were queued are skipped. A new flight takes its
    // first step in the same update.
    if (!flight_) {
        while (!waiting_.empty() && !waiting_.front().what) waiting_.erase(waiting_.begin());
        if (waiting_.empty()) return;
        takeOff(*waiting_.front().what);
    }
    flight_->progress = std::min(1.f, flight_->progress + seconds / FlightSeconds);
    float t = flight_->progress;
    // The control point of a quadratic curve, which the path doesn't reach. From (0, 0) to (4, 0)
    // it is (2, 2.5), and the food passes through (2, 1.25) halfway.
    Vec2 to = object().worldPosition(), top = (flight_->start + to) / 2 + Vec2{0, Height};
    if (flight_->thing) {
        flight_->thing->setWorldPosition(flight_->start * ((1 - t) * (1 - t)) + top * (2 * t * (1 - t)) + to * (t * t));
        flight_->thing->rotation = -200 * t;
    }
    // The clamp above makes the last step exactly 1, so this comparison is reliable. A flight
    // whose object has vanished also runs to its end, which frees the queue.
    if (t == 1) land();
}

void ThrowInDustbin::takeOff(Dustbin_Mover& what) {
    Object& thing = what.isTrowingOnlyItem ? what.object().child(0) : what.object();
    // Recorded before setParent below, because the parent, index and local position would no
    // longer describe the old place afterwards.
    flight_ = {.thing = &thing,
               .home = thing.parent(),
               .index = thing.index(),
               .position = thing.position,
               .scale = thing.scale,
               .rotation = thing.rotation,
               .start = thing.worldPosition()};
    // As a sibling of the dustbin, the food is drawn over everything that it passes.
    thing.setParent(*object().parent());
    if (auto* sorting = thing.get<SortingGroup>()) flight_->order = std::exchange(sorting->order, FlyingOrder);
}

void ThrowInDustbin::land() {
    Flight flight = *std::exchange(flight_, std::nullopt);
    // Taken off the queue before finish runs, because finish may drop all the waiting throws, and
    // the landed one must stay marked until its food is cleared.
    Throw landed = std::move(waiting_.front());
    waiting_.erase(waiting_.begin());
    // Its old parent is gone, so there is no place to return it to, and it would otherwise stay
    // beside the dustbin.
    if (flight.thing && !flight.home) destroy(*flight.thing);
    if (flight.thing && flight.home) {
        // The parent comes first, since the index and the local values below only have a meaning
        // under it.
        flight.thing->setParent(*flight.home, false);
        flight.thing->setIndex(flight.index);
        flight.thing->position = flight.position;
        flight.thing->scale = flight.scale;
        flight.thing->rotation = flight.rotation;
        if (auto* sorting = flight.thing->get<SortingGroup>()) sorting->order = flight.order;
    }
    SoundManager::PlayGameplayAudios(StationSounds::DustbinThrow);
    if (lid) lid->playFrom(States::ClickAnimation, 0);
    if (landed.what) finish(std::move(landed));
}

Routine ThrowInDustbin::finish(Throw landed) {
    const auto isRuleShown = [] { return ConstraintMover::instance && ConstraintMover::instance->isShowing(); };
    // Comes before the rule check, because this call may be what brings up the spotlight.
    if (GameController::instance) GameController::instance->foodThrown(landed.what->object());
    // When the throw broke the level's rule, the food stays in its place for as long as the spotlight is on it.
    // The throws that still wait are dropped, or they would break the rule again after an extra chance.
    if (isRuleShown())
        for (const Throw& next : std::exchange(waiting_, {}))
            if (next.what) next.what->isWaiting = false;
    co_await until([isRuleShown] { return !isRuleShown(); });
    // The object may have vanished during the wait. In that case the callback isn't called either.
    if (!landed.what) co_return;

    Object& from = landed.what->object();
    landed.what->isWaiting = false;
    if (auto* timer = from.getInChildren<CookTimerScript>()) {
        timer->stop();
        from.need<Animator>().play(States::Idle);  // keeps the slot's name, which the kitchen table looks up
    } else {
        clear(from.need<Animator>());
    }
    // The plate must be emptied first, because a machine with InstaCook::AtOnce can fill its
    // plates before SpawnTimer returns.
    if (auto* machine = from.getInParents<AutoMachine>(); machine && machine->isAutoStart && machine->IsDusbinMove)
        machine->SpawnTimer();
    if (landed.thrown) landed.thrown();
}

}  // namespace vantorel
