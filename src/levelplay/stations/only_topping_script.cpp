#include "levelplay/stations/only_topping_script.h"

#include "levelplay/stations/states.h"

namespace vantorel {

DEFINE_COMPONENT(OnlyToppingScript)

bool OnlyToppingScript::ThreeToppingsWithRaw(const std::string& ToppingType, const std::string& ItemCode,
                                             const std::string& AddOne, const std::string& AddTwo,
                                             const std::string& ItemCodeFinal) {
    auto rows = oneOfThreeToppings(ToppingType, States::RawItemOnPlate, ItemCode, AddOne, AddTwo, ItemCodeFinal);
    for (ToppingRow& row : rows) std::erase(row.from, States::ToopingOneAddOne);
    return AddTopping(rows);
}

bool OnlyToppingScript::ThreeToppings(const std::string& ToppingType, const std::string& ItemCode,
                                      const std::string& AddOne, const std::string& AddTwo,
                                      const std::string& ItemCodeFinal) {
    return AddTopping(oneOfThreeToppings(ToppingType, States::Idle, ItemCode, AddOne, AddTwo, ItemCodeFinal));
}

}  // namespace vantorel
