// One dish in a customer's order bubble.
#pragma once
#include <string>

#include "core/vantorel.h"
#include "engine/scene/component.h"

namespace vantorel {

/// Its object is tagged with the dish's code until a dish is on its way to it.
class TotalCoinsForFood : public Component {
    COMPONENT(TotalCoinsForFood)

    std::string code;
    int TotalCoins = 0;      // what the customer pays
    bool isServed = false;   // it has arrived
    bool isClaimed() const;  // it has arrived or is on its way
    void claim();
};

}  // namespace vantorel
