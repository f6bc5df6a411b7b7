// Shows what broke the special constraint.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"

namespace vantorel {

/// Goes on the constraint's badge on the board. Its first child, if any, is shown while the badge is at the cause.
class ConstraintMover : public Component {
    COMPONENT(ConstraintMover)

    static inline Ref<ConstraintMover> instance;

    /// Pauses the level while the badge flies to the cause and back, and then answers true. Answers false at once if
    /// the level is over or another cause is being shown.
    Answer<bool> StartMoving(Object& cause);
    bool isShowing() const { return isShowing_; }

    void onWake() override;
    void onLateUpdate(float) override;
    void onDisable() override;

private:
    Routine show(Ref<Object> cause);
    void end(bool shown);

    Ref<Object> HighLightClone, cause_;
    Answer<bool> back_;
    bool isShowing_ = false;
};

}  // namespace vantorel
