// Lets a moon or a chef's cap fly over the build-up event's street, from where it was earned to its counter.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"

namespace vantorel {

class BuildupEventTickController : public Component {
    COMPONENT(BuildupEventTickController, moon, hat)
    INNER_ENUM(BuildTickType, Moon, Hat)

    static inline Ref<BuildupEventTickController> Instance;

    Ref<Object> moon, hat;  // the patterns of what flies; the first child plays its particles when it lands

    /// Locks all input and the street's camera until the flight is over.
    Routine MoveAnimation(BuildTickType, Ref<Object> initial, Ref<Object> target, float initialWait = 0);

    void onWake() override;
};

}  // namespace vantorel
