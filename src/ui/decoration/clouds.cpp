/*
 * Releases clouds at a steady pace and varies their alpha while Drifting moves them.
 */
#include "ui/decoration/clouds.h"

namespace vantorel {

DEFINE_COMPONENT(CloudGenerator)
DEFINE_COMPONENT(CloudMovement)

Routine CloudGenerator::generate() {
    for (;;) {
        co_await seconds(5);
        Drifting::spawn(cloud, object(), spawnArea, removalX);
    }
}

void CloudMovement::onWake() {
    Random& random = decorationRandom();
    rate_ = random.range(.002f, .004f);
    xSpeed = -random.range(.01f, .015f);
    ySpeed = random.range(-.0003f, .0003f);
    const float size = random.range(.4f, 1.f);
    object().scale = {size, size};
    // Zero steps change nothing, but they put the starting alpha on the image before the first
    // update.
    onSteps(0);
}

void CloudMovement::onSteps(float count) {
    // A new cloud is falling, so it goes down to -0.3 before it first appears. At a rate of .004 a
    // full swing of 1.6 takes 400 steps.
    if (transperency <= -.3f) isRising_ = true;
    if (transperency >= 1.3f) isRising_ = false;
    transperency += (isRising_ ? rate_ : -rate_) * count;
    object().need<Image>().colour.a = clamp01(transperency);
}

}  // namespace vantorel
