// Shows what broke the special constraint.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"

namespace vantorel {

/// The constraint's badge on the board. Its first child, if there is one, shows the harm done while the badge is there.
class ConstraintMover : public Component {
    COMPONENT(ConstraintMover)

    static inline Ref<ConstraintMover> instance;

    /// Time stands still while the badge flies to the cause and back. Given when it is back; false, and at once, when
    /// the level is over or something else is being shown.
    Answer<bool> StartMoving(Object& cause);

    void onWake() override;
    void onDisable() override;

private:
    Routine show(Ref<Object> cause);
    void end(bool shown);

    Ref<Object> HighLightClone;
    Answer<bool> back_;
    bool isShowing_ = false;
};

}  // namespace vantorel
