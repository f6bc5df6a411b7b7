// Lets an object grow into view, or shrink away.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"

namespace vantorel {

/// Grows its object from nothing and then removes itself. An Animator on the object waits until then.
class ButtonScaleBig : public Component {
    COMPONENT(ButtonScaleBig)

    void onWake() override;
    void onUpdate(float seconds) override;

private:
    void enableAnimator(bool);
    float owed_ = 0;  // seconds that have not made a whole step yet
};

/// Shrinks its object a little in each frame, and destroys it at the end.
class ButtonScaleSmall : public Component {
    COMPONENT(ButtonScaleSmall)

    void onLateUpdate(float) override;
};

}  // namespace vantorel
