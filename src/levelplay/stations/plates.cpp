/*
 * Holds the rules for what a plate carries and how a topping changes it. A plate's content is its
 * animator state together with its object's name, which is the dish code, or the object's id when
 * the plate is empty. A ToppingRow leads from some states to a new state and code. plateFor finds
 * the first plate that a row fits, addTopping applies the row, and addFoodFrom also tells the
 * station about the first food. The builders at the end make the rows for dishes whose toppings
 * come in any order.
 */
#include "levelplay/stations/plates.h"

#include <algorithm>
#include <iterator>

#include "levelplay/serving/move_to_destination_item.h"
#include "levelplay/stations/dustbin.h"
#include "levelplay/stations/kitchen_station.h"
#include "levelplay/stations/states.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {
namespace {

/// True if `playing` is `state` with or without an upgrade level: "Frying" also matches "Frying0" to "Frying2".
bool means(std::string_view playing, std::string_view state) {
    // all_of accepts an empty rest, so the bare state matches, while "FryingPan" doesn't match
    // "Frying".
    return playing.starts_with(state) &&
           std::ranges::all_of(playing.substr(state.size()), [](char c) { return c >= '0' && c <= '9'; });
}

}  // namespace

bool isUsable(const Ref<Animator>& plate) {
    if (!plate || !plate->running()) return false;
    const auto* mover = plate->object().get<Dustbin_Mover>();
    // Food that waits to be thrown away blocks its plate, so no topping is lost on it.
    return !(mover && mover->isWaiting);
}

bool isIn(const Ref<Animator>& plate, std::string_view state) {
    return isUsable(plate) && means(plate->playing(), state);
}

PlateRow landed(const PlateRow& plates) {
    PlateRow found;
    std::ranges::copy_if(plates, std::back_inserter(found), [](const auto& plate) {
        const auto* dish = plate->object().template get<MoveToDestinationItem>();
        // A plate without a MoveToDestinationItem can't fly, so it counts as landed.
        return !dish || !dish->IsItemMoving();
    });
    return found;
}

Animator* firstIn(const PlateRow& plates, std::string_view state) {
    auto found = std::ranges::find_if(plates, [&](const auto& plate) { return isIn(plate, state); });
    return found == plates.end() ? nullptr : found->get();
}

void put(Animator& plate, const std::string& state, const std::string& code) {
    plate.play(state);
    // An empty code keeps the old name, so a step without a code of its own stays the same dish.
    if (!code.empty()) plate.object().name = code;
    // Taps made on the old content must not count towards throwing away the new one.
    if (auto* dish = plate.object().get<MoveToDestinationItem>()) dish->forgetTaps();
}

void clear(Animator& plate) {
    // Giving the object its id as its name marks the plate as empty for hasFood.
    put(plate, States::Idle, plate.object().id());
    if (auto* dish = plate.object().get<MoveToDestinationItem>())
        dish->ServingState = MoveToDestinationItem::SetServingState::WithPlate;
}

// Needs both signs: a plate that has left Idle but got no code yet still counts as empty.
bool hasFood(const Animator& plate) { return !plate.is(States::Idle) && plate.object().name != plate.object().id(); }

const ToppingRow* rowFor(const std::vector<ToppingRow>& rows, std::string_view state) {
    auto found = std::ranges::find_if(
        rows, [&](const ToppingRow& row) { return std::ranges::find(row.from, state) != row.from.end(); });
    return found == rows.end() ? nullptr : &*found;
}

Animator* plateFor(const PlateRow& plates, const std::vector<ToppingRow>& rows) {
    // The order of the plates decides, not that of the rows: a plate that fits the last row wins
    // over a later plate that fits the first.
    for (const auto& plate : plates)
        if (isUsable(plate) && rowFor(rows, plate->playing())) return plate.get();
    return nullptr;
}

Animator* addTopping(const PlateRow& plates, const std::vector<ToppingRow>& rows) {
    Animator* plate = plateFor(plates, rows);
    if (!plate) return nullptr;
    // The row must be found before put() changes the state that it is matched with. It can't be
    // null, because plateFor has tested the same state.
    const ToppingRow& row = *rowFor(rows, plate->playing());
    put(*plate, row.to, row.code);
    if (!row.sound.empty()) SoundManager::PlayGameplayAudios(row.sound);
    return plate;
}

Animator* addFoodFrom(const Object& source, const PlateRow& plates, const std::vector<ToppingRow>& rows) {
    const Animator* target = plateFor(plates, rows);
    // Has to be read before addTopping, which gives the plate its new state and name.
    const bool isFirstFood = target && !hasFood(*target);
    Animator* plate = addTopping(plates, rows);
    // Raised after the change, so listeners such as DishLook find the new dish on the plate.
    if (auto* station = isFirstFood ? plate->object().getInParents<KitchenStation>() : nullptr)
        station->plated.raise(source, *plate);
    return plate;
}

std::vector<ToppingRow> oneOfTwoToppings(const std::string& topping, const std::string& raw, const std::string& alone,
                                         const std::string& both) {
    // For ToppingOne, the raw item becomes ToppingOne with the code `alone`, and a plate with
    // ToppingTwo becomes ToppingOneFinal with `both`. No row added here starts from the topping's
    // own state, so it isn't added twice.
    std::vector<ToppingRow> rows{{{raw}, topping, alone, {}}};
    if (topping == States::ToppingOne) rows.push_back({{States::ToppingTwo}, States::ToppingOneFinal, both, {}});
    if (topping == States::ToppingTwo) rows.push_back({{States::ToppingOne}, States::ToppingTwoFinal, both, {}});
    return rows;
}

// `first` is the dish with the lower-numbered of the other two toppings, and `second` the dish
// with the higher one. For ToppingTwo these are One and Three.
std::vector<ToppingRow> oneOfThreeToppings(const std::string& topping, const std::string& raw, const std::string& alone,
                                           const std::string& first, const std::string& second,
                                           const std::string& all) {
    using namespace States;
    std::vector<ToppingRow> rows{{{raw}, topping, alone, {}}};
    if (topping == ToppingOne) {
        rows.push_back({{ToppingTwo}, ToppingOneAddOne, first, {}});
        rows.push_back({{ToppingThree}, ToppingOneAddTwo, second, {}});
        // A pair has a different state for each order: Two put on Three is ToppingTwoAddTwo, and
        // Three put on Two is ToppingThreeAddTwo. Both have to be listed, or the last topping
        // would fail for one of the orders.
        rows.push_back({{ToppingTwoAddTwo, ToppingThreeAddTwo}, ToppingFinalOne, all, {}});
    } else if (topping == ToppingTwo) {
        rows.push_back({{ToppingOne}, ToppingTwoAddOne, first, {}});
        rows.push_back({{ToppingThree}, ToppingTwoAddTwo, second, {}});
        rows.push_back({{ToppingOneAddTwo, ToppingThreeAddOne}, ToppingFinalTwo, all, {}});
    } else if (topping == ToppingThree) {
        rows.push_back({{ToppingOne}, ToppingThreeAddOne, first, {}});
        rows.push_back({{ToppingTwo}, ToppingThreeAddTwo, second, {}});
        rows.push_back({{ToopingOneAddOne, ToppingTwoAddOne, ToppingOneAddOne}, ToppingFinalThree, all, {}});
    }
    // Another topping gets just the first row, so it only goes on the raw item.
    return rows;
}

}  // namespace vantorel
