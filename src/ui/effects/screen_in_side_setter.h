// Keeps something out of notches and rounded corners, wherever it is moved to.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"

namespace vantorel {

/// Whoever moves it calls CheckForNewPoss.
class ScreenInSideSetter : public Component {
    COMPONENT(ScreenInSideSetter, BoundCheckers)
    ACTIONS(CheckForNewPoss)

    std::vector<Ref<Object>> BoundCheckers;  // at its ends

    void CheckForNewPoss();
    void onStart() override { CheckForNewPoss(); }
};

}  // namespace vantorel
