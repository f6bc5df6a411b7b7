// A truck's design table, from which its levels are generated.
#pragma once
#include <cstdint>
#include <vector>

#include "leveldata/level_config.h"

/// Applies from `level` on. Levels cycle through the lists, and an empty field keeps the earlier lesson's value.
struct Lesson {
    int level = 1;
    std::vector<vantorel::LevelTarget> targets;
    std::vector<vantorel::MainConstraint> constraints;
    std::vector<vantorel::SpecialConstraint> rules;  // the newest rule is used first
    int dishes = 0;                                  // the most dishes in one order
    int customers = 0;                               // the number of customers in an average level
    RECORD(Lesson, level, targets, constraints, rules, dishes, customers)
};

/// What the customers of a level mostly order.
ENUM(Appetite, Everything,
     OneStation,       // dishes of one food, which changes from sub-level to sub-level
     LongestRecipes,   // the dishes with the most ingredients, of each food
     ManySmallOrders)  // more customers, with one dish each

/// Changes a level after it was tuned: its target to this one, and the times to at least these. A field that is 0 keeps
/// the tuned value.
struct Correction {
    int level = 0, subLevel = 0;
    int targetValue = 0;
    float customerWaitTime = 0;
    int BurnTime = 0;
    RECORD(Correction, level, subLevel, targetValue, customerWaitTime, BurnTime)
};

struct TruckDesign {
    uint64_t seed = 1;
    std::vector<vantorel::DifficultyType> wave;  // the difficulties of successive levels; the list repeats
    /// Those of successive levels; the list repeats. A level that brings a new dish always offers everything.
    std::vector<Appetite> appetites{Appetite::Everything};
    std::vector<Lesson> lessons;
    std::vector<Correction> corrections;
    vantorel::DifficultyType difficultyAt(int index) const { return wave.at(size_t(index) % wave.size()); }
    bool isHardAt(int index) const {
        using enum vantorel::DifficultyType;
        return difficultyAt(index) == Hard || difficultyAt(index) == SuperHard;
    }
    RECORD(TruckDesign, seed, wave, appetites, lessons, corrections)
};
