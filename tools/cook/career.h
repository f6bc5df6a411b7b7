// Models what a typical player owns at each level: the coins from earlier levels, and the upgrades bought with them.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "leveldata/level_config.h"
#include "leveldata/truck_menu.h"

using UpgradeLevels = std::map<std::string, int>;

/// Returns the level's definitions, or none if its truck has no levels yet.
std::vector<vantorel::LevelConfig> subLevelsOf(int level);

class Career {
public:
    UpgradeLevels owned;  // the upgrades in the most recent level's truck

    /// Buys the cheapest upgrades before a level, as players do, and keeps some coins in reserve.
    void prepare(const vantorel::TruckMenu&, int level);
    /// Adds the coins of the level's sub-levels, up to the one that gives the key.
    void win(const std::vector<vantorel::LevelConfig>& subLevels);

    /// Plays through the existing levels before this one. It needs a Game.
    void advanceTo(int level);

    float coins() const { return coins_; }
    int upgrades() const;

private:
    float coins_ = 800;  // what a new player starts with
    int truck_ = 1;
};
