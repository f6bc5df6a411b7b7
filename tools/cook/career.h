// What a player owns by a level: the coins of the levels before it, and the upgrades bought with them.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "leveldata/level_config.h"
#include "leveldata/truck_menu.h"

using UpgradeLevels = std::map<std::string, int>;

class Career {
public:
    UpgradeLevels owned;  // for the truck of the last level

    /// Buys what is cheapest, as players do, and keeps something back.
    void prepare(const vantorel::TruckMenu&, int level);
    /// Its parts are played until one gives the key.
    void win(const std::vector<vantorel::LevelConfig>& parts);

    float coins() const { return coins_; }
    int upgrades() const;

private:
    float coins_ = 800;  // of a new player
    int truck_ = 1;
};
