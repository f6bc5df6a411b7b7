// Draws the bonus rounds: random levels of random trucks, for a player who has won every level.
#pragma once
#include "progression/start/new_level_panel.h"

namespace vantorel {

struct BonusRounds {
    /// Returns one of the trucks whose pack is on the device.
    static int randomTruck();
    /// Returns a level of the truck, but never its last one.
    static LevelToStart randomLevel(int truck);
};

}  // namespace vantorel
