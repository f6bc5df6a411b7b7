// Turns a design table into draft levels with goals and orders. The tuner sets their final times and targets.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "../cook/career.h"
#include "truck_design.h"

/// The kitchen and the levels that a design table is for: those of a truck, or of an event.
struct Course {
    int truck = 0;          // 0 for an event
    std::string kitchen{};  // the name of an event's kitchen
    vantorel::TruckMenu menu{};
    int first = 1, last = 1, subLevels = 1;
    std::map<int, UpgradeLevels> granted{};  // the upgrades that an event gives, by level; a truck's are bought
};
Course courseOfTruck(int truck);
Course courseOfBuildUpEvent();

/// A truck's peaks are the sub-levels with the key of its hardest levels. Everybody has to win them.
bool isPeak(const vantorel::LevelConfig&);
bool isCalm(const vantorel::LevelConfig&);
/// True if burnt food costs the round, at once or because it has to be thrown away.
bool asksForCare(const vantorel::LevelConfig&);

std::vector<vantorel::LevelConfig> draftLevels(const Course&, const TruckDesign&);
