// A picture that covers windows of every shape.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/component.h"

namespace vantorel {

/// Scales its object, which has the size of the designed view, until it covers the window.
class Backdrop : public Component {
    COMPONENT(Backdrop)
    void onEnable() override { onLateUpdate(0); }
    void onLateUpdate(float) override;
};

}  // namespace vantorel
