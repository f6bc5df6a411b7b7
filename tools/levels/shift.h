// A quick estimate of what somebody earns in a level: guests, slots, plates and one pair of hands, without the game.
#pragma once
#include <map>
#include <string>

#include "engine/random.h"
#include "leveldata/level_config.h"
#include "leveldata/truck_menu.h"

struct Cook {
    float reaction;  // seconds from one tap to the next
    float slips;     // the part of taps that do nothing useful
};
inline constexpr Cook GoodCook{.4f, 0}, NormalCook{.75f, .04f}, SlowCook{1.3f, .1f};

struct Earnings {
    float coins = 0, dishes = 0, likes = 0;
    float served = 0, lost = 0, burnt = 0;
    float seconds = 0;  // until the last guest had left
    float waited = 0;   // by a guest, until the order was complete

    float of(vantorel::LevelTarget) const;
    Earnings& operator+=(const Earnings&);
    Earnings operator/(float) const;
};

using UpgradeLevels = std::map<std::string, int>;

Earnings work(const vantorel::LevelConfig&, const vantorel::TruckMenu&, const UpgradeLevels&, const Cook&,
              engine::Random&);
/// The mean of some shifts.
Earnings expect(const vantorel::LevelConfig&, const vantorel::TruckMenu&, const UpgradeLevels&, const Cook&,
                engine::Random&, int shifts = 12);
