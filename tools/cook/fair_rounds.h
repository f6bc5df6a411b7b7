// What every round must keep: it is no joke and no wall. make_levels refuses levels that break this, and cook lists
// them.
#pragma once
#include "crew.h"

/// Players who never change, like the bot of two_months.
inline constexpr CookSkill GoodPlayer{.4f, .005f}, NormalPlayer{.75f, .03f}, SlowPlayer{1.25f, .05f};
inline constexpr CookSkill SlowWithHelp{.reaction = 1.25f, .slips = .05f, .hasAutoServe = true};

inline constexpr double LowestTarget = 1. / 3;  // as a share of what the orders allow

/// Returns the rounds whose target is below this share. It also prints them, or at least the ten
/// that come closest.
std::vector<Round*> findJokes(std::vector<Round>&);

/// Lets a slow player try the rounds without help. Returns those on the road that it wins less often than this share of
/// the tries, and also prints them, or at least the ten that come closest.
std::vector<Round*> findWalls(const engine::GameOptions&, const std::vector<Round*>&, double fewestWins = .1);
