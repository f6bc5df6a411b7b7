// A button that is squeezed and stretched by curves when it is tapped.
#pragma once
#include "core/vantorel.h"
#include "engine/motion/ease.h"
#include "engine/motion/tween.h"
#include "engine/scene/action.h"
#include "engine/ui/button.h"

namespace vantorel {

/// Beside a Button: <Button/><ButtonClickEffect onClicked="/Popups/Shop.OpenPanel"/>
class ButtonClickEffect : public Component {
    COMPONENT(ButtonClickEffect, me, speed, xCurve, yCurve, startSize, endSize, reanimateOnPress, execute,
              executeAfterAnimation, playSound, onClicked)
    ACTIONS(Play)

    Action onClicked;
    bool execute = true;                 // else it only moves
    bool executeAfterAnimation = false;  // else at once
    bool reanimateOnPress = true;        // a tap while it moves begins anew; else it is ignored
    bool playSound = false;

    Ref<Object> me;     // what moves; none: its own object
    float speed = .3f;  // seconds
    /// From startSize (0) to endSize (1); .5 is the natural size.
    Curve xCurve{{{0, .5f}, {.3f, .6f}, {.7f, .46f}, {1, .5f}}};
    Curve yCurve{{{0, .5f}, {.3f, .4f}, {.7f, .54f}, {1, .5f}}};
    Vec2 startSize{.5f, .5f}, endSize{1.5f, 1.5f};

    void Play();

    void onWake() override;
    void onDisable() override;

private:
    void size(float time);
    void click();
    Tween moving_;
};

}  // namespace vantorel
