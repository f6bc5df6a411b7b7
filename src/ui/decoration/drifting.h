// What the birds and clouds over the map share. Their positions are in world units from their generator.
#pragma once
#include <string>

#include "core/vantorel.h"
#include "engine/base/random.h"
#include "engine/scene/object.h"

namespace vantorel {

/// Decoration has a generator of its own, so that time spent on the map doesn't change what a seed does in a level.
Random& decorationRandom();

/// Moves its object by a fixed step 60 times a second, and destroys it at the end of its way. If the object has a
/// Group, it fades in after its birth and out before its end.
class Drifting : public Component {
    COMPONENT(Drifting, removalX)

    /// Creates the template below `generator`, at a random point of `area`.
    static void spawn(const std::string& templateName, Object& generator, const Box& area, float removalX);

    float removalX = 0;
    float xSpeed = 0, ySpeed = 0;  // world units per step

    void onUpdate(float seconds) final;

protected:
    virtual void onSteps(float /*count*/) {}

private:
    float age_ = 0;  // seconds
};

}  // namespace vantorel
