// The birds over the map.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/motion/animator.h"
#include "engine/motion/tween.h"
#include "engine/scene/routine.h"
#include "ui/decoration/drifting.h"

namespace vantorel {

/// After 2 seconds it wakes the animals, and from then on it releases a bird every 3 seconds.
class BirdsGenerator : public Component {
    COMPONENT(BirdsGenerator, camel1, swan1, birdTemplate, spawnArea, removalX)

    Ref<Animator> camel1, swan1;  // both optional
    std::string birdTemplate;
    Box spawnArea{{-6, 2.5f}, {-3, 2.8f}};  // in world units from this object, like removalX
    float removalX = 4;

    void onEnable() override { generate(); }

private:
    Routine generate();
    void animateAnimals(bool);
};

/// A bird that drifts to the right. Smaller birds are fainter. It needs an Image on its object or below it.
class BirdMovement : public Drifting {
    COMPONENT_FROM(BirdMovement, Drifting)

    void onWake() override;
};

/// A bird that flies one of several fixed routes, and rests between flights. Its first child is its picture, facing
/// right.
class BirdMovementWorld6 : public Component {
    COMPONENT(BirdMovementWorld6, startPos, endPos)

    std::vector<Vec2> startPos, endPos;  // one of each for a route, in world units from the parent

    void onEnable() override { fly(); }
    void onDisable() override { flight_.kill(); }

private:
    Routine fly();
    Tween flight_;
    bool hasFlown_ = false;
};

}  // namespace vantorel
