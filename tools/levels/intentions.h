// What a truck's levels are meant to be: a short table, from which their definitions are made.
#pragma once
#include <cstdint>
#include <vector>

#include "leveldata/level_config.h"

/// From this level on, these are asked for in turn. What isn't said stays.
struct Lesson {
    int level = 1;
    std::vector<vantorel::LevelTarget> targets;
    std::vector<vantorel::MainConstraint> constraints;
    std::vector<vantorel::SpecialConstraint> rules;  // the newest one comes at once
    int dishes = 0;                                  // at most, for one customer
    int customers = 0;                               // of a middling level
    RECORD(Lesson, level, targets, constraints, rules, dishes, customers)
};

struct Intentions {
    uint64_t seed = 1;
    std::vector<vantorel::DifficultyType> wave;  // of one level after the other, over and over
    std::vector<Lesson> lessons;
    RECORD(Intentions, seed, wave, lessons)
};
