// Actions for panels that an Animator opens and closes. Buttons and the events of clips call them.
#pragma once
#include <string>

#include "core/vantorel.h"
#include "engine/motion/animator.h"

namespace vantorel {

/// End the clip "PanelClose" with <event at="..." call="TurnOffObject"/>.
class AnimPopTurnOffEvent : public Component {
    COMPONENT(AnimPopTurnOffEvent, CloseSound, PanelPop)
    ACTIONS(closeAnimPop, TurnOffObject)

    std::string CloseSound;
    Ref<Animator> PanelPop;

    void closeAnimPop();  // plays the state "PanelClose" and the sound
    void TurnOffObject();
};

/// Stops an Animator in its current pose, so that code can move the parts.
class UIAnimOffScript : public Component {
    COMPONENT(UIAnimOffScript, TargetAnim)
    ACTIONS(TurnOffAnimator)

    Ref<Animator> TargetAnim;

    void TurnOffAnimator();
};

}  // namespace vantorel
