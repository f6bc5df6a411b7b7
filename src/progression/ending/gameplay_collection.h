// What a won level contributes to the goals of timed events.
#pragma once
#include <vector>

#include "leveldata/sheets/sheet_enums.h"

namespace vantorel {

class GameController;

/// The last won level's collection is in AlwaysAliveScript::lastGameplayCollection.
struct GameplayCollection {
    struct Collection {
        EventGoalTarget goalTarget;
        int amount;
    };
    std::vector<Collection> collections;

    static GameplayCollection of(const GameController&);
};

}  // namespace vantorel
