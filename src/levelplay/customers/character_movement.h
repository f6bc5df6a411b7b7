// Walks a customer from the queue to the counter and then off the screen.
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
    Ref<Object> Emptyspot;  // the spot at the counter that this customer has taken

    /// Makes the customer leave, served or not. A second call does nothing.
    void MoveToDestinationSpot();
    void skipWalkIn() { speed_ = 1000; }  // the customer appears at the counter as soon as a spot is free

    void onEnable() override;
    void onUpdate(float seconds) override;
    void onDisable() override;

private:
    Routine waitForEmptySpot();
    Routine waitForLevel(bool isInView);
    Routine walkAway();
    bool findEmptySpot();
    float freeEntry() const;
    void releaseSpot();
    void arrive();
    float walked(float seconds) const;  // the way of so many seconds
    void stepTo(float x, float seconds);
    void turn(bool toWalk);
    void keepToPavement(float seconds);
    void setDistance(float);

    Routine waiting_;  // for the level's start
    float side_ = -1;  // the side that the customer enters from: -1 is left, 1 is right
    float speed_ = 0;
    float distance_ = 0;
    bool isOnTheWayOut_ = false;
};

}  // namespace vantorel
