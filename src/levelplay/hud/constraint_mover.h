// Shows what broke the special constraint.
#pragma once
#include "core/vantorel.h"
#include "engine/component.h"
#include "engine/object.h"
#include "engine/routine.h"

namespace vantorel {

/// The constraint's badge on the board.
class ConstraintMover : public Component {
    COMPONENT(ConstraintMover)

    static inline Ref<ConstraintMover> instance;

    /// Time stands still while the badge flies to the cause and back. Given when it is back.
    Answer<bool> StartMoving(Object& cause);

    void onWake() override;
};

}  // namespace vantorel
