// What the running level cooks with.
#pragma once
#include <map>
#include <string>

#include "leveldata/truck_menu.h"

namespace vantorel {

/// state<Kitchen>(). The driver fills it before the truck is built, since everything there takes its values from it.
struct Kitchen {
    const TruckMenu* menu = nullptr;
    std::map<std::string, int> upgradeLevels;  // the player's, by ItemID
};

}  // namespace vantorel
