// The game's own busiest picture, timed in its window.
#pragma once

/// Prints what the Meter finds. Throws when the level's counter doesn't fill.
void timeFullCounter(int level);
