#pragma once

namespace vantorel {

/// Tells the loading screen and the back key of the running level.
void startLevelPlay();

/// Opens a level as if the player had just got there and chosen it. Scripts say `level 12 3`.
void playLevel(int level, int subLevel);

}  // namespace vantorel
