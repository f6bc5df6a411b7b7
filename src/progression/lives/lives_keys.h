// The save keys of the lives, apart from their number (see DBKeys).
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct LivesKeys {
    SAVE_KEYS(HeartTimer, Daily60minlife)
};

}  // namespace vantorel
