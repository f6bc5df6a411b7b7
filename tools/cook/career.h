// Models what a typical player owns at each level: the coins from earlier levels, and the upgrades bought with them.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "leveldata/level_config.h"
#include "leveldata/truck_menu.h"

using UpgradeLevels = std::map<std::string, int>;

class Career {
public:
    UpgradeLevels owned;  // the upgrades in the most recent level's truck

    /// Buys the cheapest upgrades before a level, as players do, and keeps some coins in reserve.
    void prepare(const vantorel::TruckMenu&, int level);
    /// Adds the coins of the level's sub-levels, up to the one that gives the key.
    void win(const std::vector<vantorel::LevelConfig>& subLevels);

    float coins() const { return coins_; }
    int upgrades() const;

private:
    float coins_ = 800;  // what a new player starts with
    int truck_ = 1;
};
