// Turns its object slowly and for ever, such as the rays behind a reward.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/component.h"

namespace vantorel {

class RotatorZ : public Component {
    COMPONENT(RotatorZ)

    void onUpdate(float) override;
};

}  // namespace vantorel
