// The boosters that the player chooses before a level.
#pragma once
#include "core/vantorel.h"
#include "engine/data/describe.h"

namespace vantorel {

/// A member's name is the save key of the booster's stock.
ENUM(SelectBoosterKey, NoBurnBoosterStorage = 0, TwoXBoosterStorage = 1, InstaCookBoosterStorage = 2,
     AutoServeBoosterStorage = 3)

}  // namespace vantorel
