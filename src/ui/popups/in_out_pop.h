// Animates system prompts (no network, wrong clock, full storage). They open over everything and are not part of the
// stack of popups.
#pragma once
#include <functional>
#include <vector>

#include "core/vantorel.h"
#include "engine/data/describe.h"
#include "engine/motion/ease.h"
#include "engine/motion/tween.h"
#include "engine/ui/image.h"
#include "engine/view/canvas.h"
#include "ui/popups/open_popup_container.h"

namespace vantorel {

ENUM(PopUpAnimationType, DEFAULT = 0, MILD_SCALE = 1)  // starts from the current scale, or from 1

class IN_OUT_Pop : public Component {
    COMPONENT(IN_OUT_Pop, popUpAnimationType, AffectableObject, RotateObjects, ButtonObjects, JustInsideAnimation,
              OutSideParentObject, BlackBG, WaitFactor, ButtonWaitFactor, BGEndAplhaValuew, offsetTest, CustomEase)
    ACTIONS(OutEffectAnim)

    void InAnimation(std::function<void()> OpenAction = {}, std::function<void()> CloseAction = {});
    void OutEffectAnim();

    PopUpAnimationType popUpAnimationType = PopUpAnimationType::DEFAULT;
    std::vector<Ref<Object>> AffectableObject;     // these pop in one after another
    std::vector<Ref<Object>> RotateObjects;        // each spins in after the AffectableObject with its index
    std::vector<Ref<Object>> ButtonObjects;        // these pop in last
    std::vector<Ref<Object>> JustInsideAnimation;  // when set, these animate instead of the whole prompt
    Ref<Object> OutSideParentObject;               // a frame that animates with the prompt
    Ref<Image> BlackBG;
    float WaitFactor = .05f, ButtonWaitFactor = .05f;  // seconds between two objects
    float BGEndAplhaValuew = .8f;
    float offsetTest = .9f;  // scales the duration of the animations
    Ease CustomEase = Ease::Linear;

protected:
    virtual void show(bool shown) { object().setActive(shown); }

private:
    Tween bounce(Object&, float wait);
    Tween shrink(Object&);
    Group& group();
    std::function<void()> OpenAction, CloseAction;
    Tween moving_;
    bool closing_ = false;
};

/// Hides the prompt by disabling its canvas, so that the object stays switched on.
class CanvasInOutPopup : public IN_OUT_Pop {
    COMPONENT_FROM(CanvasInOutPopup, IN_OUT_Pop, popUpCanvas)

    Ref<Canvas> popUpCanvas;

protected:
    void show(bool shown) override { popUpCanvas->setEnabled(shown); }
};

/// Opens an IN_OUT_Pop whenever this object is switched on, and lets the back key close it.
class PopOnOffHelper : public OtherPopup {
    COMPONENT_FROM(PopOnOffHelper, OtherPopup, instance)

    Ref<IN_OUT_Pop> instance;

    void onEnable() override;
    void onDisable() override { RemoveThisPopup(); }
};

}  // namespace vantorel
