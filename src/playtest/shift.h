// A shift is one whole level, played by the cook as fast as the machine allows.
#pragma once
#include <map>
#include <string>

#include "engine/script/script.h"

namespace vantorel {

struct CookSkill {
    float reaction, slips;
    bool hasAutoServe = false;  // takes the booster along
};

struct ShiftReport {
    bool won = false;
    int achieved = 0, target = 0;
    int served = 0, lost = 0, burnt = 0, thrown = 0;
    float seconds = 0, idle = 0;
    float waited = 0;  // seconds that a customer waited for a complete order
    int coins = 0;     // what the level pays
};

/// Steps the game until the running level is won or lost. Returns false when the time has passed before.
bool workUntilTheEnd(double seconds, double frame = engine::ScriptFrame);

/// Gives the player these upgrade levels, by ItemID.
void upgradeKitchen(int truck, const std::map<std::string, int>& upgradeLevels);

/// Opens a level and plays it. With a null skill, the level runs without a cook. An event's level has the upgrades that
/// the event gives.
ShiftReport workShift(int level, int subLevel, const CookSkill*, const std::map<std::string, int>& upgradeLevels);

}  // namespace vantorel
