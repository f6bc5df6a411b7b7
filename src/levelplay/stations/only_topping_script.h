// A station without a stove, whose dishes are made of toppings alone.
#pragma once
#include "levelplay/stations/kitchen_station.h"

namespace vantorel {

class OnlyToppingScript : public KitchenStation {
    COMPONENT_FROM(OnlyToppingScript, KitchenStation, RawItemCode)

    std::string RawItemCode;  // the code of the base that the kitchen puts on a plate

    bool canBeThrown(const Animator& plate) const override;  // false while the camera has more than one child
};

}  // namespace vantorel
