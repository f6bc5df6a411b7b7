/*
 * Looks at the plates, stoves and machines as they are now and picks the object to tap for one
 * dish. findNextTap tries the kinds of step from the end of the recipe to its start, while
 * findStepTarget runs the search for a single kind. Both rely on the cooking place to say which
 * plate a step would change and whether that helps the dish. An empty result means that no tap is
 * useful at the moment.
 */
#include "kitchens/hint/hint_search.h"

#include "levelplay/driver/game_controller.h"
#include "levelplay/serving/move_to_destination_item.h"

namespace vantorel {
namespace {

using Found = GameplayHintCalculationData;
using enum RecepieStepType;

/// Returns the step's button if its tap would now bring a plate closer to the dish, or null.
Object* usefulButton(const FoodRecepiesInfo& recipe, const PlateStep& step) {
    // The place picks the plate, not the player, so the tap is useful only if the plate that it
    // picks gets closer to this dish.
    const Animator* plate = recipe.place->plateFor(step);
    return plate && recipe.place->advances(step, recipe.receipeID, contentOf(*plate)) ? step.readyButton() : nullptr;
}

/// Returns the steps that come next for the plates that have food and can still become the dish.
std::vector<const PlateStep*> missingToppings(const FoodRecepiesInfo& recipe) {
    // A step appears once for each plate that needs it, so the list may hold duplicates.
    std::vector<const PlateStep*> steps;
    for (const auto& plate : recipe.place->plates()) {
        if (!isUsable(plate) || !hasFood(*plate)) continue;
        for (const PlateStep* step : recipe.place->nextSteps(recipe.receipeID, contentOf(*plate)))
            steps.push_back(step);
    }
    return steps;
}

/// Returns the steps with which the dish can begin. They are several when the order doesn't matter.
std::vector<const PlateStep*> firstSteps(const FoodRecepiesInfo& recipe) {
    // Cooked food that goes on a bun is the only start, since bunFor finds its bun. Otherwise the
    // start is any step that an empty plate accepts.
    const PlateStep* usual = recipe.foodRecepieSteps.front().step;
    return recipe.place->bunFor(*usual) ? std::vector{usual} : recipe.place->nextSteps(recipe.receipeID, {});
}

Found findFinishedDish(const FoodRecepiesInfo& recipe) {
    // While the booster is on, no tap to serve is suggested, and findNextTap goes on to the other
    // steps.
    if (GameController::instance && GameController::instance->AutoServeBooster) return {};
    for (const auto& plate : recipe.place->plates())
        if (plate->object().name == recipe.receipeID && plate->object().need<MoveToDestinationItem>().CanServe())
            return {&plate->object(), recipe.indexOf(PICK_PLATE)};
    return {};
}

Found findTopping(const FoodRecepiesInfo& recipe) {
    const auto steps = missingToppings(recipe);
    // Toppings that are ready come first, whichever plate they are for. Only then is a supply
    // started, and only one with no portions left.
    for (const PlateStep* step : steps)
        if (Object* button = usefulButton(recipe, *step)) return {button, recipe.indexOf(TOPPING, step)};
    for (const PlateStep* step : steps)
        if (Object* supply = step->portions() == 0 ? step->startButton() : nullptr)
            return {supply, recipe.indexOf(TOPPING_TOOL, step)};
    return {};
}

Found findCookingTool(const FoodRecepiesInfo& recipe) {
    const int index = recipe.indexOf(COOKING_TOOL);
    for (const PlateStep* step : firstSteps(recipe)) {
        if (!step->needsCooking()) continue;
        // For each food the order is: put it on a plate, fetch its missing bun, start its machine.
        // A stove is not started here, as that tap belongs to findIngredient.
        if (Object* button = usefulButton(recipe, *step)) return {button, index};
        if (Object* bun = missingBun(*recipe.place, *step)) return {bun, index, true};
        if (Object* machine = step->machine ? step->startButton() : nullptr) return {machine, index};
    }
    return {};
}

Found findIngredient(const FoodRecepiesInfo& recipe) {
    const int index = recipe.indexOf(INGREDIENT);
    for (const PlateStep* step : firstSteps(recipe)) {
        // Machines have no raw food to tap; findCookingTool starts them.
        if (step->machine) continue;
        // Spare food in a shared row would keep the other station's food out.
        if (step->stove && step->stove->sharesRowWith && step->portions() > 0) return {};
        if (Object* target = step->stove ? step->startButton() : usefulButton(recipe, *step)) return {target, index};
    }
    return {};
}

}  // namespace

Object* missingBun(const CookingPlace& place, const PlateStep& food) {
    // The food must be cooked and find no plate. The bun is suggested only if it has a plate to go
    // to itself, so full plates give null.
    const PlateStep* bun = food.readyButton() && !place.plateFor(food) ? place.bunFor(food) : nullptr;
    return bun && place.plateFor(*bun) ? bun->readyButton() : nullptr;
}

Object* unwantedDish(const CookingPlace& place, const std::vector<std::string>& ordered) {
    Object* found = nullptr;
    for (const auto& plate : place.plates()) {
        if (!plate || !plate->running()) continue;  // it isn't unlocked
        // One plate that is empty or not ready to serve is enough to end the search, because the
        // kitchen isn't blocked then.
        if (!hasFood(*plate) || !plate->object().need<MoveToDestinationItem>().CanServe()) return nullptr;
        for (const std::string& code : ordered)
            if (place.stepsTo(code, contentOf(*plate))) return nullptr;
        // Takes the first dish that is tapped on its own plate, but the loop goes on, since a
        // later plate can still rule out the advice.
        if (!found && &place.serveButton(*plate) == &plate->object()) found = &plate->object();
    }
    return found;
}

Found findStepTarget(const FoodRecepiesInfo& recipe, RecepieStepType kind) {
    switch (kind) {
        case INGREDIENT:
            return findIngredient(recipe);
        case COOKING_TOOL:
            return findCookingTool(recipe);
        case PICK_PLATE:
            return findFinishedDish(recipe);
        case TOPPING:
            return findTopping(recipe);
        // The two kinds for cooking a topping end up here, as the search for TOPPING covers them.
        default:
            return {};
    }
}

Found findNextTap(const FoodRecepiesInfo& recipe) {
    if (const Found dish = findFinishedDish(recipe)) return dish;
    if (!missingToppings(recipe).empty()) return findTopping(recipe);  // a second plate would be left over
    if (const Found tool = findCookingTool(recipe)) return tool;
    return findIngredient(recipe);
}

}  // namespace vantorel
