// The recipes as the hand sees them: for each dish, the things that the player taps, in order.
#pragma once
#include <string>
#include <vector>

#include "kitchens/recipes.h"

namespace vantorel {

ENUM(RecepieStepType,
     INGREDIENT = 0,          // the raw food, or the first thing on a plate without cooked food
     COOKING_TOOL = 1,        // the stove or machine of the first cooked food
     PICK_PLATE = 2,          // the finished dish
     TOPPING = 3,             // whatever goes on the plate later
     TOPPING_TOOL = 4,        // the stove or machine of a topping that is cooked
     TOPPING_INGREDIENT = 5)  // the raw food of such a topping

struct RecepieStep {
    RecepieStepType recepieStepType;
    const PlateStep* step;  // null for PICK_PLATE
};

struct FoodRecepiesInfo {
    std::string receipeID;  // the dish's code
    const CookingPlace* place;
    /// A bun is not a step: the hand points at it when cooked food has no plate to go to.
    std::vector<RecepieStep> foodRecepieSteps;

    /// Returns the position of the first step of this kind, and for this PlateStep if one is given, or -1.
    int indexOf(RecepieStepType, const PlateStep* = nullptr) const;
};

/// The recipes of the kitchen in the scene, as far as it is unlocked.
class FoodReceipiesCreationData {
public:
    FoodReceipiesCreationData();
    FoodReceipiesCreationData(const FoodReceipiesCreationData&) = delete;  // the recipes point into the places
    FoodReceipiesCreationData& operator=(const FoodReceipiesCreationData&) = delete;

    const FoodRecepiesInfo* recipeOf(const std::string& dish) const;
    const std::vector<CookingPlace>& places() const { return places_; }

    /// The dishes of the comeback tutorial that are unlocked.
    std::vector<std::string> showRecepieStepsTutorial;

private:
    std::vector<CookingPlace> places_;
    std::vector<FoodRecepiesInfo> foodRecepiesInfos;
};

}  // namespace vantorel
