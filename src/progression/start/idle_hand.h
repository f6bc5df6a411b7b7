// A hand that shows the way to players who hesitate.
#pragma once
#include "core/vantorel.h"
#include "engine/motion/tween.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"

namespace vantorel {

/// On something that stands in a popup, or is one. The hand stays away while others are open, during tutorials, and
/// from players who want no hints.
class IdleHand : public Component {
    COMPONENT(IdleHand, idleHandObj, timeAfterShowHint)

    Ref<Object> idleHandObj;
    float timeAfterShowHint = 6;  // seconds without a touch

    void onEnable() override;
    void onUpdate(float) override;

private:
    bool isWanted() const;
    void wait();
    double showAt_ = 0;
    Tween tapping_;
};

}  // namespace vantorel
