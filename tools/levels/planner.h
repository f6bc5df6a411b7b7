// Turns intentions into definitions.
#pragma once
#include <vector>

#include "intentions.h"
#include "shift.h"

struct PlannedLevel {
    vantorel::LevelConfig level;
    Earnings slow, normal, good;
    // What a normal cook could afford by then, and has left.
    int upgrades = 0;
    float coins = 0;
};

/// What the player has when a truck begins, and at its end.
struct Wallet {
    float coins = 800;
};

std::vector<PlannedLevel> planTruck(int truck, const Intentions&, Wallet&);
