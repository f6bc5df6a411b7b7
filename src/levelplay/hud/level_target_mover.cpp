/*
 * Carries the icons of the intro's panel to their places on the board and in the booster bar. When
 * the panel is enabled, the icons of the boosters that weren't chosen are hidden. StartAnimation
 * then moves each visible icon out of the panel, sends it off and fades the emptied panel. The bar
 * itself appears when the boosters land.
 */
#include "levelplay/hud/level_target_mover.h"

#include "engine/motion/tween.h"
#include "engine/view/canvas.h"
#include "levelplay/boosters/booster_handler.h"
#include "levelplay/boosters/gameplay_booster_activation.h"
#include "levelplay/boosters/pre_level_boosters.h"
#include "levelplay/boosters/select_booster_key.h"
#include "levelplay/hud/hud_sounds.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(LevelTargetMover)

namespace {

constexpr float FlightSeconds = 1;

/// How far a flight swings aside, early on and halfway.
struct Bend {
    // Sideways offsets from the start, where negative is left; flyTo adds the same vertical
    // offsets for every icon.
    float early, halfway;
};
constexpr Bend Left{-.2f, -.8f}, Right{.2f, .8f}, FarLeft{-.4f, -1};

struct BoosterFlight {
    Bend bend;
    float delay;  // seconds; the boosters fly together, as late as the latest of them
};
// Indexed by the booster's key, so each booster needs an entry. The delays must rise with the key,
// because StartAnimation takes that of the last active booster.
constexpr BoosterFlight BoosterFlights[] = {{Left, .15f}, {Right, .2f}, {Right, .3f}, {FarLeft, .4f}};

void flyTo(Object& thing, Object& layer, const Ref<Object>& target, Bend bend, float delay = 0) {
    if (!thing.activeInTree() || !target) return;
    // Leaves the panel first, since the icon would otherwise fade out with it in a quarter of a
    // second. The visibility test has to come before this, while the icon still depends on its old
    // parents.
    thing.setParent(layer);
    Vec2 from = thing.worldPosition();
    moveAlong(thing, {from + Vec2{bend.early, -.4f}, from + Vec2{bend.halfway, .7f}, target->worldPosition()},
              FlightSeconds)
        .delay(delay)
        .ease(Ease::OutSine)
        .realTime()
        .then([&thing, target] {
            thing.setActive(false);
            // The target is tested again, as it may have been destroyed during the flight.
            if (target) punch(*target, target->scale, {-.2f, -.2f}, 1, 5, .2f).realTime();
        });
    // Fits the icon to the target's width: an icon of width 120 shrinks to .5 for a target of
    // width 60.
    scaleTo(thing, target->size.x / thing.size.x, FlightSeconds).delay(delay).realTime();
}

}  // namespace

void LevelTargetMover::onEnable() {
    for (const PreLevelBooster& booster : PreLevelBoosters)
        boosterHolder->child(int(booster.key)).setActive(isChosen(booster));
    boosterHolder->setActive(AlwaysAliveScript::instance->AnyBoosterIsActivated() &&
                             !GameplayBoosterActivation::instance);  // the presentation has put them into the bar
}

Routine LevelTargetMover::StartAnimation() {
    SoundManager::PlayGameplayAudios(SoundManager::COIN_ADD_SPARKLE);
    Object& layer = *object().parent();
    flyTo(*mainTargetObj, layer, mainTargetEndPos, Left);
    flyTo(*mainConstraintObj, layer, mainConstraintEndPos, Right);
    flyTo(*specialConstraintObj, layer, specailConstraintEndPos, FarLeft);
    const std::vector<Object*> boosters = boosterHolder->children();  // a copy, because flyTo reparents them
    float delay = 0;
    // The last active booster decides: with keys 0 and 2 active, both leave after .3 seconds. With
    // none active the delay stays 0.
    for (size_t key = 0; key < boosters.size(); key++)
        if (boosters[key]->activeInTree()) delay = BoosterFlights[key].delay;
    for (size_t key = 0; key < boosters.size(); key++)
        flyTo(*boosters[key], layer, BoosterHandler::instance->GetPosition(SelectBoosterKey(key)),
              BoosterFlights[key].bend, delay);
    fadeTo(object().need<Group>(), 0, FlightSeconds / 4).realTime();
    co_await realSeconds(FlightSeconds);
    SoundManager::PlayGameplayAudios(HudSounds::LevelStartSound);
    // Boosters land later than the goals by their delay, for example at 1.3 seconds instead of 1,
    // so the bar waits for that difference without holding up the routine.
    afterReal(*BoosterHandler::instance, delay, [] { BoosterHandler::instance->ShowChildObject(true); });
}

}  // namespace vantorel
