// The movements of the system's own prompts (no network, wrong clock, full storage), which open over everything and
// take no turns with other popups.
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

ENUM(PopUpAnimationType, DEFAULT = 0, MILD_SCALE = 1)  // grows from where it is, or from its full size

class IN_OUT_Pop : public Component {
    COMPONENT(IN_OUT_Pop, popUpAnimationType, AffectableObject, RotateObjects, ButtonObjects, JustInsideAnimation,
              OutSideParentObject, BlackBG, WaitFactor, ButtonWaitFactor, BGEndAplhaValuew, offsetTest, CustomEase)
    ACTIONS(OutEffectAnim)

    void InAnimation(std::function<void()> OpenAction = {}, std::function<void()> CloseAction = {});
    void OutEffectAnim();

    PopUpAnimationType popUpAnimationType = PopUpAnimationType::DEFAULT;
    std::vector<Ref<Object>> AffectableObject;     // pop in one after another
    std::vector<Ref<Object>> RotateObjects;        // each turns in after the one of the same place above
    std::vector<Ref<Object>> ButtonObjects;        // pop in last
    std::vector<Ref<Object>> JustInsideAnimation;  // move instead of the whole panel
    Ref<Object> OutSideParentObject;               // a frame that moves with it
    Ref<Image> BlackBG;
    float WaitFactor = .05f, ButtonWaitFactor = .05f;  // seconds from one to the next
    float BGEndAplhaValuew = .8f;
    float offsetTest = .9f;  // how long the movements take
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

/// Switches its canvas instead of the object, which goes on living.
class CanvasInOutPopup : public IN_OUT_Pop {
    COMPONENT_FROM(CanvasInOutPopup, IN_OUT_Pop, popUpCanvas)

    Ref<Canvas> popUpCanvas;

protected:
    void show(bool shown) override { popUpCanvas->setEnabled(shown); }
};

/// Beside such a prompt: opens it whenever its object is switched on, and lets the back key close it.
class PopOnOffHelper : public OtherPopup {
    COMPONENT_FROM(PopOnOffHelper, OtherPopup, instance)

    Ref<IN_OUT_Pop> instance;

    void onEnable() override;
    void onDisable() override { RemoveThisPopup(); }
};

}  // namespace vantorel
