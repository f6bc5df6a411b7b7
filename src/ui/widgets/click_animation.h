// Bounces a button that was tapped, or a counter that received something.
#pragma once
#include "core/vantorel.h"
#include "engine/motion/tween.h"
#include "engine/scene/component.h"

namespace vantorel {

/// On an object with a Button, it plays at each click.
class ClickAnimation : public Component {
    COMPONENT(ClickAnimation, SelectSize)
    ACTIONS(DoClickAnimation)
    INNER_ENUM(Sizes, Default, Size2, Size3, Size4, Size5)

    Sizes SelectSize = Sizes::Default;  // from a short squeeze to a big bounce

    void DoClickAnimation();
    void onWake() override;

private:
    Tween moving_;
};

}  // namespace vantorel
