// A station without a stove, whose dishes are made of toppings alone.
#pragma once
#include "levelplay/stations/kitchen_station.h"

namespace vantorel {

class OnlyToppingScript : public KitchenStation {
    COMPONENT_FROM(OnlyToppingScript, KitchenStation, RawItemCode)

    std::string RawItemCode;  // the code of the base that the kitchen puts on a plate

    /// Adds one of three toppings to a plate that already has its base.
    bool ThreeToppingsWithRaw(const std::string& ToppingType, const std::string& ItemCode, const std::string& AddOne,
                              const std::string& AddTwo, const std::string& ItemCodeFinal);
    /// Adds one of three toppings. The first topping goes on an empty plate.
    bool ThreeToppings(const std::string& ToppingType, const std::string& ItemCode, const std::string& AddOne,
                       const std::string& AddTwo, const std::string& ItemCodeFinal);
};

}  // namespace vantorel
