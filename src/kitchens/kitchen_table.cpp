/*
 * Turns a tap's entry into the plate changes it causes, and checks entries against the kitchen and
 * its menu. rowsOn builds the rows from the operation and the type of the target station, or
 * passes on the entry's own. It reads codes by fixed positions, so their number must match what
 * codesOf gives, which check enforces.
 */
#include "kitchens/kitchen_table.h"

#include <algorithm>

#include "kitchens/kitchen_button.h"
#include "levelplay/stations/auto_machine.h"
#include "levelplay/stations/non_auto_item_script.h"
#include "levelplay/stations/only_topping_script.h"
#include "levelplay/stations/states.h"

namespace vantorel {
namespace {

/// Returns the state of a plate that takes its first topping.
std::string stateBeforeToppings(const KitchenStation& station) {
    if (dynamic_cast<const AutoMachine*>(&station)) return States::ItemInPlate;
    return dynamic_cast<const OnlyToppingScript*>(&station) ? States::Idle : States::RawItemOnPlate;
}

size_t codesOf(KitchenOperation operation) {
    using enum KitchenOperation;
    // The counts match the positions that rowsOn reads: 0 and 1 for two toppings, 0 to 3 for
    // three.
    return operation == AddStartTopings ? 2 : operation == ThreeToppings || operation == ThreeToppingsWithRaw ? 4 : 0;
}

}  // namespace

std::vector<ToppingRow> KitchenTap::rowsOn(const KitchenStation& target) const {
    switch (does) {
        case KitchenOperation::Plate:
            // Without rows of its own, an entry gets a single one from the stove: a plate in the
            // state `onto` receives RawItemCode. On other stations the rows stay empty.
            if (const auto* stove = dynamic_cast<const NonAutoItemScript*>(&target); stove && rows.empty())
                return {{{onto}, States::RawItemOnPlate, stove->RawItemCode, {}}};
            return rows;
        case KitchenOperation::AddStartTopings:
            return oneOfTwoToppings(topping, stateBeforeToppings(target), codes.at(0), codes.at(1));
        case KitchenOperation::ThreeToppings:
            return oneOfThreeToppings(topping, stateBeforeToppings(target), codes.at(0), codes.at(1), codes.at(2),
                                      codes.at(3));
        case KitchenOperation::ThreeToppingsWithRaw: {
            auto all =
                oneOfThreeToppings(topping, States::RawItemOnPlate, codes.at(0), codes.at(1), codes.at(2), codes.at(3));
            // A plate in this state no longer matches any row, so this operation can't add a
            // topping to it.
            for (ToppingRow& row : all) std::erase(row.from, States::ToopingOneAddOne);
            return all;
        }
        default:
            return rows;
    }
}

// Throws at the first mismatch, so later ones show up only once it is corrected.
void KitchenTap::check(const Object& kitchen, const TruckMenu& menu) const {
    const auto isTapped = [this](const KitchenButton* button) { return button->object().name == object; };
    if (std::ranges::none_of(kitchen.allInChildren<KitchenButton>(true), isTapped))
        throw DataError("the kitchen has no such object");
    if (const Object* named = station.empty() ? nullptr : kitchen.find(station);
        !station.empty() && !(named && named->get<KitchenStation>()))
        throw DataError("the kitchen has no station '" + station + "'");

    if (codes.size() != codesOf(does))
        throw DataError(nameOf(does) + " takes " + std::to_string(codesOf(does)) + " codes");
    const bool needsRows = does == KitchenOperation::Top || does == KitchenOperation::MovePortion;
    // Top without rows fails here, and so does Fry with rows. Plate may have them or not.
    if (does != KitchenOperation::Plate && rows.empty() == needsRows)
        throw DataError(nameOf(does) + (needsRows ? " needs rows" : " takes no rows"));

    std::vector<std::string> made = codes;
    for (const ToppingRow& row : rows) made.push_back(row.code);
    // An empty code passes, so a row can change a plate without naming a dish.
    for (const std::string& code : made)
        if (!code.empty() && !menu.food(code)) throw DataError("the menu has no dish or step '" + code + "'");
}

}  // namespace vantorel
