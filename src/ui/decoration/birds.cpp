/*
 * Moves two kinds of birds over the map. The generator creates birds from a template again and
 * again, and Drifting moves and destroys them, while BirdMovement only picks their size, speed and
 * alpha once. BirdMovementWorld6 is one lasting bird that repeats its flights in a routine of its
 * own.
 */
#include "ui/decoration/birds.h"

#include <utility>

#include "engine/ui/image.h"

namespace vantorel {

DEFINE_COMPONENT(BirdsGenerator)
DEFINE_COMPONENT(BirdMovement)
DEFINE_COMPONENT(BirdMovementWorld6)

Routine BirdsGenerator::generate() {
    animateAnimals(false);
    co_await seconds(2);
    animateAnimals(true);
    for (;;) {
        Drifting::spawn(birdTemplate, object(), spawnArea, removalX);
        co_await seconds(3);
    }
}

void BirdsGenerator::animateAnimals(bool animate) {
    for (const auto& animal : {camel1, swan1})
        if (animal) animal->setEnabled(animate);
}

void BirdMovement::onWake() {
    Random& random = decorationRandom();
    const float size = random.range(.05f, .1f);
    object().scale = {size, size};
    xSpeed = random.range(.009f, .01f);
    ySpeed = random.range(-.0003f, .0003f);
    // A bird of size .07 gets an alpha of .5 to .7, and one of .09 gets .7 to .9.
    object().getInChildren<Image>()->colour.a = size <= .075f ? random.range(.5f, .7f) : random.range(.7f, .9f);
}

Routine BirdMovementWorld6::fly() {
    Random& random = decorationRandom();
    Object& bird = object();
    // Empty lists or lists of different lengths end the routine, so at(route) finds both ends of a
    // route.
    while (!startPos.empty() && startPos.size() == endPos.size()) {
        // The first flight starts without a rest. Only the child is hidden, because the object
        // itself runs this routine.
        if (std::exchange(hasFlown_, true)) {
            bird.child(0).setActive(false);
            co_await seconds(random.range(5, 10));
            bird.child(0).setActive(true);
        }
        const auto route = size_t(random.range(0, int(startPos.size())));
        const Vec2 origin = bird.parent()->worldPosition(), from = startPos.at(route), to = endPos.at(route);
        const float size = random.range(.45f, .65f);
        bird.rotation = 0;
        // A negative x scale mirrors the picture: a route from x 3 to x -3 at size .5 gets {-.5,
        // .5}.
        bird.scale = {to.x < from.x ? -size : size, size};
        bird.setWorldPosition(origin + from);
        // Kept in a field so that onDisable can stop the flight halfway.
        flight_ = moveToWorld(bird, origin + to, float(random.range(8, 10))).ease(Ease::Linear);
        co_await flight_;
    }
}

}  // namespace vantorel
