// Plates without a stove: the dish is built from toppings alone.
#pragma once
#include "levelplay/stations/kitchen_station.h"

namespace vantorel {

class OnlyToppingScript : public KitchenStation {
    COMPONENT_FROM(OnlyToppingScript, KitchenStation, RawItemCode)

    std::string RawItemCode;  // of the base that a kitchen lays on a plate

    /// On a plate that already has its base.
    bool ThreeToppingsWithRaw(const std::string& ToppingType, const std::string& ItemCode, const std::string& AddOne,
                              const std::string& AddTwo, const std::string& ItemCodeFinal);
    /// The first one on an empty plate.
    bool ThreeToppings(const std::string& ToppingType, const std::string& ItemCode, const std::string& AddOne,
                       const std::string& AddTwo, const std::string& ItemCodeFinal);
};

}  // namespace vantorel
