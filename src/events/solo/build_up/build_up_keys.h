// The save keys of the build-up event.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct BuildUpKeys {
    SAVE_KEYS(IsCurretlyRunningBuildupEvent)
};

}  // namespace vantorel
