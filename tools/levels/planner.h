// Turns intentions into drafts of levels: what is asked and ordered. Times and targets are still rough.
#pragma once
#include <vector>

#include "intentions.h"

std::vector<vantorel::LevelConfig> draftTruck(int truck, const Intentions&);
