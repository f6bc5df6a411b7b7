// What the map tells of a level, and which one is to be played next.
#pragma once
#include "progression/start/new_level_panel.h"

namespace vantorel {

struct LevelStatus {
    int level = 0;
    LevelState state = LevelState::Locked;
    int won = 0;          // of its three parts
    bool hasKey = false;  // still to be won, for the truck that the player is completing

    bool playable() const { return state != LevelState::Locked && state != LevelState::FullyCompleted; }
};

LevelStatus StatusOfLevel(int level);

/// The level of a truck at which the player goes on: the first one with a key, else the first unfinished one, else one
/// with an extra shift. When none is left, the last one that is open; it isn't playable then.
LevelStatus CurrentLevelOf(int truck);

/// The same over all trucks, beginning with the one that the map shows.
LevelStatus NextLevelToPlay();

/// Its next part.
LevelToStart ToStart(const LevelStatus&);
void OpenStartPanelOf(const LevelStatus&);

}  // namespace vantorel
