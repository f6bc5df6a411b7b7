/*
 * Flies the badge to whatever broke the rule and back while the level's clock is held. StartMoving
 * takes the hold and starts show, which runs in real time because the clock stands still. Both the
 * normal finish and a disabled component go through end, which drops the hold and gives the answer
 * that the caller waits for.
 */
#include "levelplay/hud/constraint_mover.h"

#include "core/game_delegates.h"
#include "engine/loading/scenes.h"
#include "engine/motion/tween.h"
#include "engine/scene/world.h"
#include "engine/view/canvas.h"
#include "levelplay/driver/game_controller.h"
#include "levelplay/hud/hud_sounds.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(ConstraintMover)

namespace {

/// Returns the scale of the spotlight for each kind of cause.
Vec2 lightFor(SpecialConstraint broken) {
    if (broken == SpecialConstraint::NO_BURN) return {.9f, .9f};
    if (broken == SpecialConstraint::NO_DUSTBIN) return {.7f, .7f};
    return {1, 1.2f};
}

}  // namespace

void ConstraintMover::onWake() { firstWins(instance, *this); }

Answer<bool> ConstraintMover::StartMoving(Object& cause) {
    if (isShowing_ || !running() || GameController::instance->IsGameCompleted) return Answer(false);
    isShowing_ = true;
    // Each showing needs a new answer, since the one before has already been given.
    back_ = {};
    game().clock.holds.take(*this);
    show(&cause);
    GameDelegates::RaiseOnLevelExtraCustomerPopUpOpen();
    return back_;
}

Routine ConstraintMover::show(Ref<Object> cause) {
    // The way back uses the badge's own position, not its world position, so it must be read
    // before the badge moves.
    Vec2 there = cause->worldPosition(), home = object().position;
    Object& light = create("levelplay/highlight", world().scene());
    HighLightClone = &light;
    light.setWorldPosition(there);
    cause_ = cause;
    Vec2 size = lightFor(GameController::instance->specialConstraint);
    light.need("Hole").scale = size;
    fadeTo(light.need<Group>(), 1, .2f).realTime();

    SoundManager::PlayGameplayAudios(HudSounds::food_burn_sparkle_down);
    scaleTo(object(), 2, .45f).ease(Ease::OutBack).realTime();
    // The badge stops beside the spotlight, at a distance that grows with it: for NO_BURN it is .9
    // * 1.55 = 1.395 on both axes.
    co_await moveToWorld(object(), there + size * 1.55f, .45f).ease(Ease::InOutCubic).realTime();

    Ref<Object> harm = object().childCount() > 0 ? &object().child(0) : nullptr;
    if (harm) harm->setActive(true);
    co_await realSeconds(1);
    if (harm) harm->setActive(false);

    SoundManager::PlayGameplayAudios(HudSounds::food_burn_sparkle_up);
    scaleTo(object(), 1, .35f).realTime();
    co_await moveTo(object(), home, .35f).ease(Ease::InOutCubic).realTime();
    end(true);
}

/// The cause moves when the window changes its size.
void ConstraintMover::onLateUpdate(float) {
    if (HighLightClone && cause_) HighLightClone->setWorldPosition(cause_->worldPosition());
}

// The flag makes this run once per showing, so the hold is dropped once and the answer given once.
// The answer comes last, so that whoever it wakes finds the hold gone and can start another
// showing.
void ConstraintMover::end(bool shown) {
    if (!isShowing_) return;
    isShowing_ = false;
    if (HighLightClone) destroy(*HighLightClone);
    game().clock.holds.drop(*this);
    back_.give(shown);
}

// Without this, a badge that is disabled in mid-flight would leave the clock held and the caller
// waiting.
void ConstraintMover::onDisable() { end(false); }

}  // namespace vantorel
