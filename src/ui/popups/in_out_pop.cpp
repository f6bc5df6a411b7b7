/*
 * Plays the opening and closing animations of a prompt and runs its two callbacks. InAnimation
 * stores the callbacks, shows the prompt and starts its parts one after another with a growing
 * wait; OutEffectAnim shrinks and fades the prompt, then hides it. moving_ is the tween that ends
 * either phase, so killing it also cancels the step that would have followed. PopOnOffHelper
 * starts the opening when its object is switched on and the closing from the back key.
 */
#include "ui/popups/in_out_pop.h"

#include <utility>

#include "engine/base/guard.h"

namespace vantorel {

DEFINE_COMPONENT(IN_OUT_Pop)
DEFINE_COMPONENT(CanvasInOutPopup)
DEFINE_COMPONENT(PopOnOffHelper)

namespace {

/// Returns the objects that exist and are switched on.
std::vector<Object*> activeObjects(const std::vector<Ref<Object>>& all) {
    std::vector<Object*> found;
    for (const auto& one : all)
        if (one && one->active()) found.push_back(one.get());
    return found;
}

void runPromptAction(std::function<void()>& action) {
    // The member is emptied before the call, so an action runs once even if both phases reach it,
    // and it may start an animation that stores new actions.
    if (auto now = std::exchange(action, nullptr)) guard("a prompt's action", now);
}

}  // namespace

Group& IN_OUT_Pop::group() {
    auto* found = object().get<Group>();
    return found ? *found : object().add<Group>();
}

/// All animations here run in real time, because a prompt may open over a paused level.
Tween IN_OUT_Pop::bounce(Object& part, float wait) {
    // At the default offsetTest of .9 the three steps last .225, .135 and .09 s, together .45 s.
    float o = offsetTest;
    killTweens(part);
    return Sequence(part)
        .wait(wait)
        .append(scaleTo(part, 1.03f, .25f * o).ease(CustomEase))
        .append(scaleTo(part, .99f, .15f * o).ease(CustomEase))
        .append(scaleTo(part, 1, .1f * o).ease(CustomEase))
        .realTime();
}

Tween IN_OUT_Pop::shrink(Object& part) {
    killTweens(part);
    return Sequence(part).append(scaleTo(part, 1.15f, .12f)).append(scaleTo(part, .3f, .08f)).realTime();
}

void IN_OUT_Pop::InAnimation(std::function<void()> opened, std::function<void()> closed) {
    moving_.kill();
    // Killing moving_ has also cancelled the end of a close in progress, and with it CloseAction.
    // It is run here instead, before the new actions replace it.
    if (std::exchange(closing_, false)) runPromptAction(CloseAction);
    OpenAction = std::move(opened);
    CloseAction = std::move(closed);
    show(true);
    // Stops a fade that OutEffectAnim left running, which would make the reopened prompt vanish
    // again.
    killTweens(group());
    group().alpha = 1;
    if (BlackBG) {
        killTweens(*BlackBG);
        BlackBG->touchable = true;
        fadeTo(*BlackBG, BGEndAplhaValuew, .5f).realTime();
    }

    if (popUpAnimationType == PopUpAnimationType::MILD_SCALE) object().scale = {1, 1};
    float wait = 0;
    for (size_t i = 0; i < AffectableObject.size(); i++) {
        // A missing or inactive object takes no time. With three active objects and a WaitFactor
        // of .05 the waits are 0, .05 and .1, and the buttons begin at .15.
        if (!AffectableObject[i] || !AffectableObject[i]->active()) continue;
        AffectableObject[i]->scale = {};
        bounce(*AffectableObject[i], wait);
        wait += WaitFactor;
        // wait has already grown, so the turning object starts together with the next
        // AffectableObject.
        if (i >= RotateObjects.size() || !RotateObjects[i] || !RotateObjects[i]->active()) continue;
        Object& turning = *RotateObjects[i];
        turning.scale = {};
        turning.rotation = 180;
        bounce(turning, wait);
        turnTo(turning, 0, .2f).delay(wait).realTime();
    }
    for (Object* button : activeObjects(ButtonObjects)) {
        button->scale = {.49f, .49f};
        bounce(*button, wait);
        wait += ButtonWaitFactor;
    }
    for (Object* inside : activeObjects(JustInsideAnimation)) {
        inside->scale = {};
        bounce(*inside, wait);
        wait += WaitFactor;
    }
    if (OutSideParentObject) {
        OutSideParentObject->setActive(true);
        OutSideParentObject->scale = {.49f, .49f};
        bounce(*OutSideParentObject, 0);
    }
    // When only the inside parts animate, a plain wait serves as the tween that leads to
    // OpenAction.
    moving_ = JustInsideAnimation.empty() ? bounce(object(), 0) : Sequence(*this).wait(wait).realTime();
    moving_.then([this] { runPromptAction(OpenAction); });
}

void IN_OUT_Pop::OutEffectAnim() {
    moving_.kill();
    closing_ = true;
    runPromptAction(OpenAction);  // a prompt that closes this early still counts as opened
    if (BlackBG) {
        fadeTo(*BlackBG, 0, .5f).realTime();
        BlackBG->touchable = false;
    }
    fadeTo(group(), 0, .2f).realTime();
    for (Object* inside : activeObjects(JustInsideAnimation)) shrink(*inside);
    if (OutSideParentObject) shrink(*OutSideParentObject);
    // The wait of .2 s equals the two steps of shrink, .12 and .08 s, and the fade of the group,
    // so the prompt is hidden just as they end.
    moving_ = JustInsideAnimation.empty() ? shrink(object()) : Sequence(*this).wait(.2f).realTime();
    moving_.then([this] {
        if (OutSideParentObject) OutSideParentObject->setActive(false);
        show(false);
        // Reset before CloseAction, which may open the prompt again. InAnimation would otherwise
        // take this close for an unfinished one.
        closing_ = false;
        runPromptAction(CloseAction);
    });
}

void PopOnOffHelper::onEnable() {
    // The object may be switched on many times, but the handler must be added only once.
    if (BackCloseEvent.empty())
        BackCloseEvent.add(*this, [this] {
            if (instance)
                instance->OutEffectAnim();
            else
                object().setActive(false);
        });
    if (instance) instance->InAnimation();
    AddThisPopup(false);
}

}  // namespace vantorel
