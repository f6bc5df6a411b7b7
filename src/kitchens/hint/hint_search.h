// Finds the next useful tap for a dish in the live kitchen. It never suggests a tap that would spoil another plate.
#pragma once
#include <string>
#include <vector>

#include "kitchens/hint/food_recepies.h"

namespace vantorel {

struct GameplayHintCalculationData {
    Object* targetTransform = nullptr;  // null if nothing was found
    int stepIndex = -1;                 // the position in the recipe of the step that the target stands for
    bool isTapOnCondition = false;      // the target is the bun that the step needs first

    explicit operator bool() const { return targetTransform; }
};

/// Looks for the tap of one kind of step. TOPPING also finds the taps that cook a topping.
GameplayHintCalculationData findStepTarget(const FoodRecepiesInfo&, RecepieStepType);

/// Looks for the tap that is closest to serving the dish.
GameplayHintCalculationData findNextTap(const FoodRecepiesInfo&);

/// Returns a dish that none of the ordered ones can be made of, if such dishes take all plates, or null.
Object* unwantedDish(const CookingPlace&, const std::vector<std::string>& ordered);

/// Returns the bun's tray if the food is cooked and only a bun is missing, or null.
Object* missingBun(const CookingPlace&, const PlateStep& food);

}  // namespace vantorel
