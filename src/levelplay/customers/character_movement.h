// A guest's way from the queue to the counter and off the screen.
#pragma once
#include "core/vantorel.h"
#include "engine/component.h"
#include "engine/object.h"

namespace vantorel {

class CharacterMovement : public Component {
    COMPONENT(CharacterMovement)

    INNER_ENUM(Way, Waiting, Coming, AtCounter, Leaving)
    Way way = Way::Waiting;
    Ref<Object> Emptyspot;  // the place that this guest owns

    /// Leaves, served or not. Again: nothing happens.
    void MoveToDestinationSpot();

    void onEnable() override;
    void onUpdate(float seconds) override;
    void onDisable() override;
};

}  // namespace vantorel
