#include "levelplay/customers/total_coins_for_food.h"

#include "engine/object.h"

namespace vantorel {

bool TotalCoinsForFood::isClaimed() const { return isServed || object().tag != code; }

void TotalCoinsForFood::claim() { object().tag = ""; }

}  // namespace vantorel
