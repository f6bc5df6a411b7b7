// The menu and upgrades that the running level uses.
#pragma once
#include <map>
#include <optional>
#include <set>
#include <string>

#include "leveldata/truck_menu.h"

namespace vantorel {

/// Use state<Kitchen>(). GameController fills it before it builds the truck, whose stations read their values from it.
struct Kitchen {
    const TruckMenu* menu = nullptr;
    std::map<std::string, int> upgradeLevels;  // the player's upgrade level for each ItemID
    /// The items that an event has unlocked. Without it, an item's own unlock level decides.
    std::optional<std::set<std::string>> unlocked{};
};

}  // namespace vantorel
