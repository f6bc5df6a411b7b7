// Tunes levels to their intended difficulty. Cooks play the drafts, and their results decide the times and targets.
#pragma once
#include <array>
#include <vector>

#include "../cook/crew.h"
#include "planner.h"

struct TunedLevel {
    vantorel::LevelConfig level;
    std::array<float, Crews.size()> wins{};  // each crew's win rate
    float deviation = 1000;                  // how far the win rates are from the intended ones
    bool isTooHard = false;                  // true if the level is harder than intended
    int upgrades = 0;                        // how many upgrades a player could have bought by then
    float coins = 0;                         // the coins that such a player has left
};

/// How thoroughly levels are tuned.
struct Effort {
    std::array<Crew, Crews.size()> crews = Crews;
    float goodFit = .2f;  // a sub-level with a smaller deviation is not played again

    /// Returns smaller crews and a looser fit, which take about a quarter of the time.
    static Effort quick();
};

std::vector<TunedLevel> tune(const engine::GameOptions&, const Course&,
                             const std::vector<vantorel::LevelConfig>& drafts, Career&, const Effort&);
