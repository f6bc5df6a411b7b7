// A customer's way from the queue to the counter and off the screen.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"

namespace vantorel {

class CharacterMovement : public Component {
    COMPONENT(CharacterMovement)

    INNER_ENUM(Way, Waiting, Coming, AtCounter, Leaving)
    Way way = Way::Waiting;
    Ref<Object> Emptyspot;  // the place that this customer owns

    /// Leaves, served or not. Again: nothing happens.
    void MoveToDestinationSpot();

    void onEnable() override;
    void onUpdate(float seconds) override;
    void onDisable() override;

private:
    Routine waitForEmptySpot();
    Routine walkAway();
    bool findEmptySpot();
    void releaseSpot();
    void arrive();
    void stepTo(float x, float seconds);
    void turn(bool toWalk);

    float side_ = -1;  // where this customer comes from, the one nearer to the place: -1 left, 1 right
    float speed_ = 0;
    bool isOnTheWayOut_ = false;
};

}  // namespace vantorel
