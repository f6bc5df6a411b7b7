// The menu and upgrades that the running level uses.
#pragma once
#include <map>
#include <string>

#include "leveldata/truck_menu.h"

namespace vantorel {

/// Use state<Kitchen>(). GameController fills it before it builds the truck, whose stations read their values from it.
struct Kitchen {
    const TruckMenu* menu = nullptr;
    std::map<std::string, int> upgradeLevels;  // the player's upgrade level for each ItemID
};

}  // namespace vantorel
