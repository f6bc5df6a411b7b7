// Shows one hint: a copy of an element over a dark background, with a pressing hand and a callout.
#pragma once
#include <functional>
#include <string>

#include "core/vantorel.h"
#include "engine/input/input.h"
#include "engine/scene/routine.h"
#include "engine/ui/image.h"
#include "engine/view/canvas.h"
#include "ui/hints/hint_class.h"

namespace vantorel {

/// Each scene with popups has one, in the template ui/popup_layer. Screens use it through SequentialHintController.
class CommonHintController : public Component, public TouchHandler {
    COMPONENT(CommonHintController, HintCanvas, HintBlackBG, HandSkeletonObject, SkipObject, calloutTemplate,
              HandAnimationName)
    ACTIONS(CloseHint, PointDownClick)

    static inline Ref<CommonHintController> instance;

    Ref<Canvas> HintCanvas;  // defaults to the canvas of the scene's popups
    Ref<Image> HintBlackBG;  // defaults to the veil "BlackBG3" on that canvas
    /// Names of templates, each optional. The hand's first child is its circle.
    std::string HandSkeletonObject, SkipObject, calloutTemplate;
    std::string HandAnimationName = "HandPress";

    /// A tap on the copy also acts as a tap on the element's button. The callback runs when the hint has faded out.
    /// A hint that is still on the screen is replaced, and its callback is dropped.
    void HintActivate(const HintClass&, std::function<void()> closeCallback);
    void CloseHint();
    void PointDownClick();  // closes a hint that isn't compulsory
    bool IsHintActivate() const { return shown_; }

    // A press on the dark background reaches this handler through the background's parents.
    Box touchArea() const override { return object().box(); }
    void onPress(const Touch&) override { PointDownClick(); }
    void onWake() override { instance = this; }
    void onLateUpdate(float) override;

private:
    void MissingAssignMent();
    void showBackground();
    void copyElement();
    void addHand();
    void addCallout();
    void followElement();
    void SkipButton(bool isActivate);
    Routine fadeOut();
    void removeCopy();

    HintClass hint_;
    std::function<void()> closeCall_;
    Ref<Object> generatedClone_, callout_, skipClone_;
    Routine closing_;
    bool shown_ = false;
};

}  // namespace vantorel
