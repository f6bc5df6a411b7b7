/*
 * Compares the object's tag with the dish's code to tell whether it is taken.
 */
#include "levelplay/customers/total_coins_for_food.h"

#include "engine/scene/object.h"

namespace vantorel {

DEFINE_COMPONENT(TotalCoinsForFood)

bool TotalCoinsForFood::isClaimed() const { return isServed || object().tag != code; }

void TotalCoinsForFood::claim() { object().tag = ""; }

}  // namespace vantorel
