// Squeezes and stretches a button along curves when it is tapped.
#pragma once
#include "core/vantorel.h"
#include "engine/motion/ease.h"
#include "engine/motion/tween.h"
#include "engine/scene/action.h"
#include "engine/ui/button.h"

namespace vantorel {

/// Add it to an object with a Button: <Button/><ButtonClickEffect onClicked="/Popups/Shop.OpenPanel"/>
class ButtonClickEffect : public Component {
    COMPONENT(ButtonClickEffect, me, speed, xCurve, yCurve, startSize, endSize, reanimateOnPress, execute,
              executeAfterAnimation, playSound, difference, onClicked)
    ACTIONS(Play)

    Action onClicked;
    bool execute = true;                 // false: it animates without running onClicked
    bool executeAfterAnimation = false;  // false: onClicked runs at once
    bool reanimateOnPress = true;        // a tap during the animation restarts it; false: it is ignored
    bool playSound = false;
    float difference = 10;  // a finger that moves more reference pixels than this does not tap

    Ref<Object> me;     // the object to animate; defaults to its own
    float speed = .3f;  // seconds
    /// The curves blend from startSize (0) to endSize (1). With the default sizes, .5 is the natural size.
    Curve xCurve{{{0, .5f}, {.3f, .6f}, {.7f, .46f}, {1, .5f}}};
    Curve yCurve{{{0, .5f}, {.3f, .4f}, {.7f, .54f}, {1, .5f}}};
    Vec2 startSize{.5f, .5f}, endSize{1.5f, 1.5f};

    void Play();

    void onWake() override;
    void onDisable() override;

private:
    bool wasDragged() const;
    void size(float time);
    void click();
    Tween moving_;
};

}  // namespace vantorel
