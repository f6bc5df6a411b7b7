// A picture that covers windows of every shape.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/component.h"

namespace vantorel {

/// Grows its object, which is as large as the mock-ups, until nothing of its canvas is left bare.
class Backdrop : public Component {
    COMPONENT(Backdrop)
    void onEnable() override { onLateUpdate(0); }
    void onLateUpdate(float) override;
};

}  // namespace vantorel
