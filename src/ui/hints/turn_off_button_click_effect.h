// Stops the animation that draws attention to a button, once the button has been used.
#pragma once
#include "core/vantorel.h"
#include "engine/motion/animator.h"

namespace vantorel {

class TurnOffButtonClickEffect : public Component {
    COMPONENT(TurnOffButtonClickEffect, ButtonClickEffect)
    ACTIONS(TurnOffButtonClick)

    Ref<Animator> ButtonClickEffect;

    void TurnOffButtonClick();
};

}  // namespace vantorel
