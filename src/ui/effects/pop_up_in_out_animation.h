// Scales a panel in and out along curves. Its child panels animate out before it does.
#pragma once
#include <functional>
#include <vector>

#include "core/vantorel.h"
#include "engine/motion/ease.h"
#include "engine/motion/tween.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"
#include "engine/ui/image.h"

namespace vantorel {

class PopUpInOutAnimation : public Component {
    COMPONENT(PopUpInOutAnimation, SubChilds, isMainPop, backgroundBlackImage, ignorBlackBG, bgColor, bgAnimatonInCurve,
              bgAnimatonOutCurve, popUpAnimatonInCurve, popUpAnimatonOutCurve, poUpStartScale, popUpEndScale, inSpeed,
              outSpeed, animateOnSwitchOn)
    ACTIONS(ClosePanel)

    std::vector<Ref<PopUpInOutAnimation>> SubChilds;
    bool isMainPop = false;  // true: it owns the veil and can be closed
    bool animateOnSwitchOn = true;
    Ref<Image> backgroundBlackImage;
    bool ignorBlackBG = false;  // leaves the veil's colour alone
    std::vector<Colour> bgColor{Colour::hex(0x3A1420, 0), Colour::hex(0x3A1420, .7f)};
    Vec2 poUpStartScale{0, 0}, popUpEndScale{1, 1};
    float inSpeed = .4f, outSpeed = .2f;  // seconds, in real time
    /// The curves run over the animation's time, from 0 to 1. The veil's curves blend through bgColor.
    Curve popUpAnimatonInCurve{{{0, 0}, {.6f, 1}, {1, 1}}}, popUpAnimatonOutCurve{{{0, 0}, {1, 1}}};
    Curve bgAnimatonInCurve{{{0, 0}, {1, 1}}}, bgAnimatonOutCurve{{{0, 1}, {1, 0}}};

    void AnimateIn(std::function<void()> action = {});
    void AnimateOut(bool deactivateSelf, std::function<void()> action = {});
    void ClosePanel();

    void onEnable() override;
    void onDisable() override;

private:
    struct Way {
        Vec2 from, to;
        const Curve &scale, &veil;
        float seconds;
    };
    void animate(const Way&, bool deactivateSelf, std::function<void()> action);
    Tween moving_;
};

}  // namespace vantorel
