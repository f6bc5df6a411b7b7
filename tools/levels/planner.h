// Turns a design table into draft levels with goals and orders. The tuner sets their final times and targets.
#pragma once
#include <vector>

#include "truck_design.h"

std::vector<vantorel::LevelConfig> draftTruck(int truck, const TruckDesign&);
