#include "kitchens/kitchen_table.h"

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

}  // namespace

std::vector<ToppingRow> KitchenTap::rowsOn(const KitchenStation& target) const {
    switch (does) {
        case KitchenOperation::Plate:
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
            for (ToppingRow& row : all) std::erase(row.from, States::ToopingOneAddOne);
            return all;
        }
        default:
            return rows;
    }
}

}  // namespace vantorel
