// The save keys of the card collection that a player's profile shows.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct CardCollectionKeys {
    SAVE_KEYS(CardFound, SetCompleted, CardCollectionData)
};

}  // namespace vantorel
