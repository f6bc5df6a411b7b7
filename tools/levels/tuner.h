// Tunes levels to their intended difficulty. Cooks play the drafts, and their results decide the times and targets.
#pragma once
#include <functional>
#include <vector>

#include "../cook/crew.h"
#include "planner.h"

struct TunedLevel {
    vantorel::LevelConfig level;
    bool isOnTheRoad = true;       // the player must win it to get on
    float intended = 0, pace = 0;  // the seconds between taps at which half of the cooks should win, and do
    float deviation = 1000;        // how far the level is from the intended difficulty, in such seconds
    bool isTooHard = false;        // true if the level is harder than intended
    UpgradeLevels owned{};         // the upgrades that a player could have bought by then
    int upgrades = 0;              // how many these are
    float coins = 0;               // the coins that such a player has left
};

/// How thoroughly levels are tuned.
struct Effort {
    bool onlyPeaks = false;    // keeps all other sub-levels as they are
    bool onlyBalance = false;  // only makes the existing sub-levels fair
    bool isQuick = false;
    int judges = 12;       // the cooks whose paces are spread around the intended one
    float goodFit = .07f;  // a sub-level with a smaller deviation is not played again

    /// Returns fewer judges and a looser fit, which take about half the time.
    static Effort quick() { return {.isQuick = true, .judges = 7, .goodFit = .12f}; }
};

/// Calls `report` for each tuned sub-level.
std::vector<TunedLevel> tune(const engine::GameOptions&, const Course&,
                             const std::vector<vantorel::LevelConfig>& drafts, Career&, const Effort&,
                             const std::function<void(const TunedLevel&)>& report);
