// The pack of the build-up event: its kitchen, its unlock table and its street.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"

namespace vantorel {

struct BuildupEventPack {
    /// Notes the version of each pack that arrives, and supplies the event's levels with their kitchen.
    static void start();
    /// Sets the update marker when this build of the game expects another version of the cached pack.
    static void checkVersion();

    /// Creates the street below `parent`. The answer is null when the street can't be built or takes more than ten
    /// seconds. The pack is then deleted, so that the player is offered the download again.
    static Answer<Ref<Object>> createBuildArea(Object& parent);
};

}  // namespace vantorel
