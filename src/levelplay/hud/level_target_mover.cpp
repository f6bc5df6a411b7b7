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

void flyTo(Object& thing, Object& layer, const Ref<Object>& target, float sideways) {
    if (!thing.activeInTree() || !target) return;
    thing.setParent(layer);
    Vec2 from = thing.worldPosition();
    moveAlong(thing, {from + Vec2{sideways * .2f, -.4f}, from + Vec2{sideways * .8f, .7f}, target->worldPosition()},
              FlightSeconds)
        .ease(Ease::OutSine)
        .realTime()
        .then([&thing, target] {
            thing.setActive(false);
            if (target) punch(*target, target->scale, {-.2f, -.2f}, .6f, 5, .2f).realTime();
        });
    scaleTo(thing, target->size.x / thing.size.x, FlightSeconds).realTime();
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
    flyTo(*mainTargetObj, layer, mainTargetEndPos, -1);
    flyTo(*mainConstraintObj, layer, mainConstraintEndPos, 1);
    flyTo(*specialConstraintObj, layer, specailConstraintEndPos, -1.2f);
    const std::vector<Object*> boosters = boosterHolder->children();  // a copy, because flyTo reparents them
    for (size_t key = 0; key < boosters.size(); key++)
        flyTo(*boosters[key], layer, BoosterHandler::instance->GetPosition(SelectBoosterKey(key)), 1);
    fadeTo(object().need<Group>(), 0, FlightSeconds / 4).realTime();
    co_await realSeconds(FlightSeconds);
    SoundManager::PlayGameplayAudios(HudSounds::LevelStartSound);
    BoosterHandler::instance->ShowChildObject(true);
}

}  // namespace vantorel
