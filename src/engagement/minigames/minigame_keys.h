// The save keys of the mini-games.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct MinigameKeys {
    SAVE_KEYS(CurrentMinigameNumber, MinigameSavePlayerpref, MiniGameLevelGroupID, MiniGameLevelGroupSelectedState,
              IsAutoOpenOnce)
};

}  // namespace vantorel
