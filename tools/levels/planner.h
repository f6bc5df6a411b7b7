// Turns intentions into definitions.
#pragma once
#include <vector>

#include "../cook/crew.h"
#include "intentions.h"

/// What a cook makes of a level, in the mean of some shifts.
struct Takings {
    float achieved = 0;  // of what the level counts
    float lost = 0, waited = 0, seconds = 0;
};

struct PlannedLevel {
    vantorel::LevelConfig level;
    UpgradeLevels upgrades{};  // that a player could have bought by then
    float coins = 0;           // and has left
    Takings slow{}, normal{}, good{};
};

/// What is asked and ordered. The times and the targets are still rough.
std::vector<PlannedLevel> draftTruck(int truck, const Intentions&);
/// Lets cooks work the drafts, which must be in the files by now, and takes times and targets from what they can do.
void tune(const engine::GameOptions&, const vantorel::TruckMenu&, std::vector<PlannedLevel>&, Career&);
