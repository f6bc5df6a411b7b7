// Makes levels as hard as they are meant to be: lets cooks work the drafts, and takes times and targets from what they
// achieve.
#pragma once
#include <array>
#include <vector>

#include "../cook/crew.h"

struct TunedLevel {
    vantorel::LevelConfig level;
    std::array<float, Crews.size()> wins{};  // the part of each crew that wins it
    float misfit = 1000;                     // between that and what is wished for
    bool isTooHard = false;                  // for that
    int upgrades = 0;                        // that a player could have bought by then
    float coins = 0;                         // and has left
};

/// The drafts of a truck.
std::vector<TunedLevel> tune(const engine::GameOptions&, const vantorel::TruckMenu&,
                             const std::vector<vantorel::LevelConfig>& drafts, Career&);
