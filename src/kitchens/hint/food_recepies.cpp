/*
 * Builds one recipe for each distinct dish code of the unlocked cooking places and answers lookups
 * by code or by step. The constructor fills the recipes first, because the tutorial list is then
 * filtered through them. Each recipe keeps pointers into the places, so these must stay put for as
 * long as the recipes are used.
 */
#include "kitchens/hint/food_recepies.h"

#include <algorithm>

#include "engine/scene/world.h"

namespace vantorel {
namespace {

std::vector<RecepieStep> stepsOf(const std::vector<const PlateStep*>& path) {
    using enum RecepieStepType;
    // The path must not be empty, as the base is dereferenced below. A path of bun, fried patty
    // and cheese has the patty as its base and gives INGREDIENT, COOKING_TOOL, TOPPING,
    // PICK_PLATE; the bun before the base is dropped.
    auto base = std::ranges::find_if(path, &PlateStep::needsCooking);
    if (base == path.end()) base = path.begin();

    std::vector<RecepieStep> steps;
    if (!(*base)->machine) steps.push_back({INGREDIENT, *base});
    if ((*base)->needsCooking()) steps.push_back({COOKING_TOOL, *base});
    for (auto topping = base + 1; topping != path.end(); ++topping) {
        if ((*topping)->stove) steps.push_back({TOPPING_INGREDIENT, *topping});
        if ((*topping)->needsCooking()) steps.push_back({TOPPING_TOOL, *topping});
        steps.push_back({TOPPING, *topping});
    }
    steps.push_back({PICK_PLATE, nullptr});
    return steps;
}

}  // namespace

int FoodRecepiesInfo::indexOf(RecepieStepType kind, const PlateStep* step) const {
    auto found = std::ranges::find_if(foodRecepieSteps, [&](const RecepieStep& candidate) {
        return candidate.recepieStepType == kind && (!step || candidate.step == step);
    });
    return found == foodRecepieSteps.end() ? -1 : int(found - foodRecepieSteps.begin());
}

FoodReceipiesCreationData::FoodReceipiesCreationData() : places_(cookingPlaces()) {
    // When two places can make the same dish, the first one in the list supplies the recipe.
    for (const CookingPlace& place : places_)
        for (const PlateContent& content : place.contents())
            if (!content.code.empty() && !recipeOf(content.code))
                foodRecepiesInfos.push_back({content.code, &place, stepsOf(place.pathTo(content.code))});

    for (const TruckKitchen* kitchen : findAll<TruckKitchen>())
        for (const std::string& dish : kitchen->rules().showRecepieStepsTutorial)
            if (recipeOf(dish)) showRecepieStepsTutorial.push_back(dish);
}

const FoodRecepiesInfo* FoodReceipiesCreationData::recipeOf(const std::string& dish) const {
    auto found = std::ranges::find(foodRecepiesInfos, dish, &FoodRecepiesInfo::receipeID);
    return found == foodRecepiesInfos.end() ? nullptr : &*found;
}

}  // namespace vantorel
