// Models how a typical player comes to each round of a truck: with the upgrades that its earlier levels could pay for.
#pragma once
#include <map>
#include <span>
#include <string>
#include <vector>

#include "leveldata/level_config.h"
#include "leveldata/truck_menu.h"

using UpgradeLevels = std::map<std::string, int>;

/// A sub-level, and the player who comes to it.
struct Round {
    vantorel::LevelConfig level;
    bool isOnTheRoad = true;  // the player must win it to get on
    UpgradeLevels owned{};    // the upgrades that a player has by then
    int offer = 0;            // see offerOf()

    std::string name() const { return std::to_string(level.GlobleLevel) + "-" + std::to_string(level.SubLevel); }
};

/// Returns what the orders allow if nobody has to leave: coins, dishes or likes, whichever the level's target is.
int offerOf(const vantorel::LevelConfig&, const vantorel::TruckMenu&, const UpgradeLevels& = {});

/// Sets what follows from the levels of a truck, which begin with its first one. Each truck begins with the usual
/// purse, so that a change of one truck's levels changes no other truck. An event gives its upgrades, so they stay.
void equip(const vantorel::TruckMenu&, std::span<Round>);
