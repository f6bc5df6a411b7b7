/*
 * Creates decoration at a random place and carries it along until its way is used up. spawn hands
 * removalX to the new object, and each update moves it, calls onSteps for the subclass, and then
 * works out the fade and the end.
 */
#include "ui/decoration/drifting.h"

#include <algorithm>

#include "engine/loading/scenes.h"
#include "engine/scene/game.h"
#include "engine/scene/world.h"
#include "engine/view/canvas.h"

namespace vantorel {

DEFINE_COMPONENT(Drifting)

namespace {

constexpr float StepsPerSecond = 60;

}  // namespace

Random& decorationRandom() {
    struct DecorationRandom : Random {
        // Inverting the bits gives a different seed from the game's own, yet the same game seed
        // still repeats the same decoration.
        DecorationRandom() : Random(~game().options.seed) {}
    };
    return state<DecorationRandom>();
}

void Drifting::spawn(const std::string& templateName, Object& generator, const Box& area, float removalX) {
    Random& random = decorationRandom();
    Object& spawned = create(templateName, generator);
    spawned.setWorldPosition(generator.worldPosition() + area.at({random.range(0.f, 1.f), random.range(0.f, 1.f)}));
    spawned.need<Drifting>().removalX = removalX;
}

void Drifting::onUpdate(float seconds) {
    // May be a fraction. A frame of 1/30 second counts as 2 steps, so the speed doesn't depend on
    // the frame rate.
    const float steps = seconds * StepsPerSecond;
    const Vec2 position = object().worldPosition() + Vec2{xSpeed, ySpeed} * steps;
    object().setWorldPosition(position);
    onSteps(steps);

    const float x = position.x - object().parent()->worldPosition().x;
    // Positive while the object is still on its way, in either direction. With removalX 4, a bird
    // at x 3.5 has .5 left and an alpha of at most .5.
    const float wayLeft = xSpeed > 0 ? removalX - x : x - removalX;
    age_ += seconds;
    if (auto* group = object().get<Group>()) group->alpha = clamp01(std::min(age_, wayLeft));
    if (wayLeft <= 0) destroy(object());
}

}  // namespace vantorel
