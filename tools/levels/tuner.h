// Tunes levels to their intended difficulty. Players try the drafts again and again, and their results decide the times
// and targets.
#pragma once
#include "../cook/fair_rounds.h"
#include "planner.h"

/// Gives each draft the highest target that players miss no more often than its difficulty allows.
std::vector<Round> tune(const engine::GameOptions&, const Course&, const std::vector<vantorel::LevelConfig>& drafts);

/// Makes a level a little easier, with a lower target or else with more time.
void soften(vantorel::LevelConfig&, const vantorel::TruckMenu&);
