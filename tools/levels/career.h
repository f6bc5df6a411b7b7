// What a player owns by a level: the coins of the levels before it, and the upgrades bought with them.
#pragma once
#include <map>
#include <string>

#include "leveldata/level_config.h"
#include "leveldata/truck_menu.h"

using UpgradeLevels = std::map<std::string, int>;

struct Career {
    float coins = 800;  // of a new player
    UpgradeLevels owned;

    /// Buys what is cheapest, as players do, and keeps something back.
    void buyUpgrades(const vantorel::TruckMenu&, int level);
    int upgrades() const;
};

/// Of a definition that was just won.
float payOf(const vantorel::LevelConfig&);
