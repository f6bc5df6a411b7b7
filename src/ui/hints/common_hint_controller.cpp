/*
 * Lays a copy of an element over a darkened canvas and waits until it is tapped, skipped or
 * dismissed. HintActivate clears the previous hint and builds the new one, and onLateUpdate keeps
 * the copy aligned with its element. CloseHint only hides the objects and starts fadeOut, which
 * destroys them, releases the popups and runs the callback last.
 */
#include "ui/hints/common_hint_controller.h"

#include <algorithm>
#include <utility>

#include "core/game_delegates.h"
#include "engine/loading/scenes.h"
#include "engine/motion/animator.h"
#include "engine/motion/tween.h"
#include "engine/scene/world.h"
#include "engine/ui/button.h"
#include "engine/ui/text.h"
#include "ui/language/localization.h"
#include "ui/popups/open_popup_container.h"

namespace vantorel {

DEFINE_COMPONENT(CommonHintController)

namespace {

constexpr float FadeSeconds = .3f, BackgroundAlpha = .7f;
constexpr float CalloutGap = 90, ScreenMargin = 80;  // reference pixels

}  // namespace

void CommonHintController::HintActivate(const HintClass& hint, std::function<void()> closeCallback) {
    MissingAssignMent();
    // A previous hint may still be fading out. Left running, its routine would remove the new copy
    // and call the new callback.
    closing_.stop();
    removeCopy();
    hint_ = hint;
    closeCall_ = std::move(closeCallback);
    copyElement();
    shown_ = true;
    OpenPopupContainer::IsOpenAnyOtherPopup().take(*this);
    showBackground();
    addCallout();
    // The background has just been moved to the end of the canvas's children, so the copy must
    // follow it there to be drawn over it.
    generatedClone_->setIndex(-1);
    followElement();
    addHand();
    SkipButton(true);
}

void CommonHintController::MissingAssignMent() {
    if (!HintCanvas) HintCanvas = OpenPopupContainer::instance->PopTargetCanvas;
    if (HintBlackBG) return;
    for (Image* image : HintCanvas->object().allInChildren<Image>(true))
        if (image->object().name == "BlackBG3") HintBlackBG = image;
}

void CommonHintController::showBackground() {
    HintCanvas->object().setActive(true);
    HintCanvas->object().setIndex(-1);
    HintBlackBG->object().setIndex(-1);
    HintBlackBG->touchable = true;
    // Ends a fade-out that the new hint has interrupted, which would otherwise pull against this
    // fade.
    killTweens(*HintBlackBG);
    fadeTo(*HintBlackBG, BackgroundAlpha, FadeSeconds).realTime();
}

void CommonHintController::copyElement() {
    Object& clone = copy(*hint_.obj, HintCanvas->object(), "HintCopy");
    generatedClone_ = &clone;
    // With both anchors at one point the copy doesn't stretch with the canvas, so followElement
    // alone sets its size.
    clone.anchorMin = clone.anchorMax = {.5f, .5f};
    if (auto* button = clone.get<Button>()) {
        // The copied actions would change only the copy, which is about to be destroyed.
        button->click.set([original = Ref(hint_.obj->get<Button>())] {
            if (original) original->tapped();
        });
        // The copy must take the tap even when the element's own button is switched off.
        button->setEnabled(true);
        button->interactable = true;
    } else {
        // The inner objects let touches through, so that a tap anywhere on the copy reaches the
        // button added below.
        for (Object* inner : clone.children())
            (inner->get<Group>() ? inner->need<Group>() : inner->add<Group>()).touchable = false;
        clone.add<Button>();
    }
    clone.need<Button>().click.add(*this, [this] { CloseHint(); });
}

void CommonHintController::addHand() {
    if (HandSkeletonObject.empty()) return;
    Object& hand = create(HandSkeletonObject, *generatedClone_);
    // Cancels the scale that the hand inherits from the copy: under a copy at .5 it gets 2, which
    // makes 1. So followElement must have set the copy's scale before.
    hand.scale = Vec2{1, 1} / generatedClone_->scale;
    hand.child(0).setActive(hint_.WantCircle);
    hand.child(0).scale = hint_.CircleScale;
    for (Animator* animator : hand.allInChildren<Animator>())
        if (animator->length(HandAnimationName) > 0) animator->play(HandAnimationName);
}

void CommonHintController::addCallout() {
    // Cleared first, because a hint without a message must not leave followElement an old callout
    // to move.
    callout_ = nullptr;
    if (calloutTemplate.empty() || hint_.message.empty()) return;
    callout_ = &create(calloutTemplate, HintCanvas->object());
    callout_->getInChildren<Text>()->text = GetLocalizedString(hint_.message);
}

void CommonHintController::onLateUpdate(float) {
    if (!shown_) return;
    // When the element has been destroyed the hint closes by itself, and its callback still runs.
    if (hint_.obj)
        followElement();  // the window may have been resized
    else
        CloseHint();
}

void CommonHintController::followElement() {
    const Object &element = *hint_.obj, &canvas = HintCanvas->object();
    Object& clone = *generatedClone_;
    clone.size = element.box().size();
    // Dividing by the canvas's scale turns a world scale into a local one: 3 on a canvas at 2
    // gives 1.5.
    clone.scale = element.world().scale() / canvas.world().scale();
    clone.rotation = element.world().degrees() - canvas.world().degrees();
    clone.setWorldPosition(element.worldPosition());
    if (!callout_) return;

    // The callout stands above the element, or below it and the hand when the screen ends first.
    const Box screen = canvas.box();
    const Vec2 centre = clone.local()(clone.box().centre()), half = callout_->size / 2;
    const float distance = std::abs(clone.size.y * clone.scale.y) / 2 + CalloutGap + half.y;
    // For an element 100 high and a callout 120 high, distance is 50 + 90 + 60 = 200. With the
    // centre at 300 and the screen's top at 540, the callout would end at 560, so it goes below,
    // to 300 - 200 - 90 = 10.
    const bool isAbove = centre.y + distance + half.y <= screen.max.y;
    // Never negative, so that the clamp below has a valid range even for a callout wider than the
    // screen.
    const float widest = std::max(0.f, screen.max.x - ScreenMargin - half.x);
    callout_->position = {std::clamp(centre.x, -widest, widest),
                          isAbove ? centre.y + distance : centre.y - distance - CalloutGap};
    // The tip still points at the element when the callout was pushed inwards: with the element at
    // 700 and the callout at 580 it sits at 120.
    if (Object* tip = callout_->find("Tip")) {
        tip->scale.y = isAbove ? 1 : -1;
        tip->position = {std::clamp(centre.x - callout_->position.x, ScreenMargin - half.x, half.x - ScreenMargin),
                         isAbove ? -half.y : half.y};
    }
}

void CommonHintController::SkipButton(bool isActivate) {
    // Created once, then reused by later hints.
    if (!skipClone_ && !SkipObject.empty()) skipClone_ = &create(SkipObject, HintCanvas->object());
    if (!skipClone_) return;
    skipClone_->setActive(isActivate);
    skipClone_->setIndex(-1);
    // Replaces the action, so repeated calls don't pile up. It calls CloseHint directly and
    // therefore closes a compulsory hint too.
    skipClone_->getInChildren<Button>(true)->click.set([self = Ref(this)] {
        if (self) self->CloseHint();
    });
}

void CommonHintController::PointDownClick() {
    if (!hint_.IsCompulsory) CloseHint();
}

void CommonHintController::CloseHint() {
    // Further taps during the fade end here, so the callback runs once.
    if (!std::exchange(shown_, false)) return;
    generatedClone_->setActive(false);
    if (callout_) callout_->setActive(false);
    closing_ = fadeOut();
}

Routine CommonHintController::fadeOut() {
    killTweens(*HintBlackBG);
    co_await fadeTo(*HintBlackBG, 0, FadeSeconds).realTime();
    removeCopy();
    co_await nextFrame();  // the next hint's objects get the same ids
    HintBlackBG->touchable = false;
    SkipButton(false);
    GameDelegates::RaiseOnHintActivate();
    OpenPopupContainer::IsOpenAnyOtherPopup().drop(*this);
    // HintActivate stops closing_, which would otherwise still be this routine, in the middle of
    // its callback.
    closing_ = {};  // the callback may show the next hint
    // Emptied before the call, since the callback may store its successor in closeCall_.
    if (const auto closed = std::exchange(closeCall_, nullptr)) closed();
}

void CommonHintController::removeCopy() {
    for (const auto& old : {generatedClone_, callout_})
        if (old) destroy(*old);
}

}  // namespace vantorel
