#pragma once

namespace vantorel {

/// Connects the running level to the loading screen and the back key.
void startLevelPlay();

/// Opens a level as if the player had just reached and chosen it. An event's level leaves the player's progress as it
/// is. The script command is `level 12 3`.
void playLevel(int level, int subLevel);

}  // namespace vantorel
