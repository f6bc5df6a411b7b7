// The save keys of the level that is being played.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct LevelKeys {
    SAVE_KEYS(FirstCheck)  // 1 when a level has begun, 2 when it is won
};

}  // namespace vantorel
