/*
 * Runs a panel's way in or out as one tween, which sets the panel's scale and, for a main panel,
 * the colour of its veil. AnimateIn and AnimateOut differ in the ends, curves and duration they
 * pass to animate. ClosePanel sends the children out first and has the panel switch itself off,
 * whereupon onDisable hides the veil.
 */
#include "ui/effects/pop_up_in_out_animation.h"

#include <utility>

namespace vantorel {

DEFINE_COMPONENT(PopUpInOutAnimation)

void PopUpInOutAnimation::AnimateIn(std::function<void()> action) {
    animate({poUpStartScale, popUpEndScale, popUpAnimatonInCurve, bgAnimatonInCurve, inSpeed}, false,
            std::move(action));
}

void PopUpInOutAnimation::AnimateOut(bool deactivateSelf, std::function<void()> action) {
    animate({popUpEndScale, poUpStartScale, popUpAnimatonOutCurve, bgAnimatonOutCurve, outSpeed}, deactivateSelf,
            std::move(action));
}

void PopUpInOutAnimation::animate(const Way& way, bool deactivateSelf, std::function<void()> action) {
    // On an inactive panel nothing starts, and action is not called.
    if (!object().activeInTree()) return;
    moving_.kill();
    // Copies way, since the caller's temporary is gone before the tween ends. The curves in it are
    // references to this component's own members.
    auto show = [this, way](float time) {
        object().scale = lerp(way.from, way.to, clamp01(way.scale(time)));
        if (isMainPop && backgroundBlackImage && !ignorBlackBG)
            backgroundBlackImage->colour = colourAt(bgColor, clamp01(way.veil(time)));
    };
    // Applies the start at once, so that the panel isn't seen at its old scale until the tween's
    // first step.
    show(0);
    moving_ = change(*this, 0, 1, way.seconds, show).ease(Ease::Linear).realTime();
    if (action) moving_.then(std::move(action));
    if (deactivateSelf) moving_.then([this] { object().setActive(false); });
}

/// Starts the child panels' exits first, in reverse order, one in each frame.
void PopUpInOutAnimation::ClosePanel() {
    if (!isMainPop || !object().activeInTree()) return;
    run(*this, [this]() -> Routine {
        for (size_t i = SubChilds.size(); i-- > 0;) {
            if (SubChilds[i]) SubChilds[i]->AnimateOut(false);
            co_await nextFrame();
        }
        AnimateOut(true);
    });
}

void PopUpInOutAnimation::onEnable() {
    if (isMainPop && backgroundBlackImage) backgroundBlackImage->object().setActive(true);
    if (animateOnSwitchOn) AnimateIn();
}

void PopUpInOutAnimation::onDisable() {
    if (isMainPop && backgroundBlackImage) backgroundBlackImage->object().setActive(false);
}

}  // namespace vantorel
