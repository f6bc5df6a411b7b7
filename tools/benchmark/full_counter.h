// Times the game's busiest screen, a full counter, in a real window.
#pragma once

/// Prints the Meter's result. Throws if the level's counter doesn't fill.
void timeFullCounter(int level, bool withHand);
