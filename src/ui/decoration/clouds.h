// The clouds over the map.
#pragma once
#include <string>

#include "core/vantorel.h"
#include "engine/scene/routine.h"
#include "engine/ui/image.h"
#include "ui/decoration/drifting.h"

namespace vantorel {

/// Releases a cloud every 5 seconds.
class CloudGenerator : public Component {
    COMPONENT(CloudGenerator, cloud, spawnArea, removalX)

    std::string cloud;                  // the name of a template
    Box spawnArea{{-1, 2}, {8.5f, 3}};  // in world units from this object, like removalX
    float removalX = -8;

    void onEnable() override { generate(); }

private:
    Routine generate();
};

/// A cloud that drifts to the left, fading in and out. It needs an Image on its object.
class CloudMovement : public Drifting {
    COMPONENT_FROM(CloudMovement, Drifting, transperency)

    /// The alpha. It swings between -0.3 and 1.3, so the cloud stays invisible or opaque for a while.
    float transperency = 0;

    void onWake() override;

private:
    void onSteps(float count) override;
    float rate_ = 0;  // the change of alpha per step
    bool isRising_ = false;
};

}  // namespace vantorel
