// The player's progress in a level, and the choice of the next level to play.
#pragma once
#include "progression/start/new_level_panel.h"

namespace vantorel {

struct LevelStatus {
    int level = 0;
    LevelState state = LevelState::Locked;
    int won = 0;          // the number of sub-levels that are won, 0 to 3
    bool hasKey = false;  // true if its key is still to be won for the current truck

    bool playable() const { return state != LevelState::Locked && state != LevelState::FullyCompleted; }
};

LevelStatus statusOfLevel(int level);

/// Returns the level of a truck to continue with: the first with a key to win, or else the first unfinished one, or
/// else one with an extra shift. If there is none, it returns the last unlocked level, which is then not playable.
LevelStatus currentLevelOf(int truck);

/// Like currentLevelOf, but searches all trucks, starting with the one on the map.
LevelStatus nextLevelToPlay();

/// Returns the level's next sub-level.
LevelToStart toStart(const LevelStatus&);
void openStartPanelOf(const LevelStatus&);

}  // namespace vantorel
