// Keeps an object clear of the screen's notches and rounded corners.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"

namespace vantorel {

/// Call CheckForNewPoss after moving the object.
class ScreenInSideSetter : public Component {
    COMPONENT(ScreenInSideSetter, BoundCheckers)
    ACTIONS(CheckForNewPoss)

    std::vector<Ref<Object>> BoundCheckers;  // objects that mark its left and right ends

    void CheckForNewPoss();
    void onStart() override { CheckForNewPoss(); }
};

}  // namespace vantorel
