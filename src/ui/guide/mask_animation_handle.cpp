/*
 * Chooses the guide's clip and look from the names around her, and switches instant cooking for
 * the level. Clips go to both figures through play, and parts vanish through hidePart. Enabling
 * and destroying her share one condition, controlsInstantCooking, for turning instant cooking on
 * and off.
 */
#include "ui/guide/mask_animation_handle.h"

#include "core/session/always_alive_script.h"
#include "engine/motion/animator.h"
#include "engine/scene/game.h"
#include "engine/scene/routine.h"
#include "engine/ui/image.h"
#include "ui/guide/guided_level.h"

namespace vantorel {

DEFINE_COMPONENT(MaskAnimationHandle)

namespace {

constexpr int HandIndex = 1;

}  // namespace

// ---- her look

void MaskAnimationHandle::onStart() {
    const std::string& place = object().parent()->name;
    if (place == "CharacterSuggetion" || place == "WelcomeScreen") hidePart("hair2");
    if (object().name == "CharacterSuggetion(Clone)") after(*this, .2, [this] { hidePart("hair2"); });

    if (place == "CharacterSuggetion") return;
    if (place == "Character")
        DisableBlueCircle();
    else if (gameClock().stopped())
        PlayRandomAnimation();
    else
        after(*this, .4, [this] { PlayRandomAnimation(); });
}

void MaskAnimationHandle::PlayRandomAnimation() {
    const auto isOn = [](const Ref<Object>& figure) { return figure && figure->active(); };
    // With both figures off, the hair, the clip and CurrentState stay as they are.
    if (!isOn(CharacterNormal) && !isOn(CharacterFlipped)) return;
    hidePart("hair2");
    // The upper bound is exclusive: Random4 is 5, so the range is 0 to 6, and Random5 and Sad are
    // not drawn.
    play(ThisAnimationState(game().random.range(0, int(ThisAnimationState::Random4) + 1)));
}

void MaskAnimationHandle::DisableBlueCircle() {
    for (const char* part : {"Ch-back", "hair", "Ch-back1"}) hidePart(part);
    PlayIdleAnimation();
}

/// Both figures play the clip, so that she can turn round in the middle of it.
void MaskAnimationHandle::play(ThisAnimationState clip) {
    CurrentState = clip;
    for (const auto& figure : {CharacterNormal, CharacterFlipped})
        if (figure) figure->getInChildren<Animator>(true)->play(nameOf(clip));
}

/// A figure need not have the part.
void MaskAnimationHandle::hidePart(std::string_view name) {
    // Clears the alpha of every image with this name and leaves the objects active.
    for (Image* part : object().allInChildren<Image>(true))
        if (part->object().name == name) part->colour.a = 0;
}

void MaskAnimationHandle::SetOnHandAnimation() {
    const auto& level = service<GuidedLevel>();
    // Outside a running level the hand is left alone. In one, this call also hides a hand that is
    // already showing, if the intro isn't over or isTapToContinue is set.
    if (level.isRunning()) object().child(HandIndex).setActive(level.isIntroOver() && !isTapToContinue);
}

void MaskAnimationHandle::SetOffHandAnimation() { object().child(HandIndex).setActive(false); }

// ---- instant cooking

bool MaskAnimationHandle::controlsInstantCooking() const {
    const auto& player = AlwaysAliveScript::instance;
    return service<GuidedLevel>().isRunning() && object().parent()->tag == "MainCamera" && player &&
           !player->ThisInstaCook;
}

void MaskAnimationHandle::onEnable() {
    // The condition is tested when the delay ends, so the parent and the level of that moment
    // count.
    after(*this, .2, [this] {
        if (controlsInstantCooking()) service<GuidedLevel>().setInstantCooking(true);
    });
}

void MaskAnimationHandle::onDestroy() {
    // The instance can be dereferenced because controlsInstantCooking has just checked it.
    if (controlsInstantCooking() && !AlwaysAliveScript::instance->ThisInstaCook_ForceFully)
        service<GuidedLevel>().setInstantCooking(false);
}

}  // namespace vantorel
