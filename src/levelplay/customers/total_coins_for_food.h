// One dish in a customer's order bubble.
#pragma once
#include <string>

#include "core/vantorel.h"
#include "engine/scene/component.h"

namespace vantorel {

/// The object is tagged with the dish's code until the entry is claimed.
class TotalCoinsForFood final : public Component {
    COMPONENT(TotalCoinsForFood)

    std::string code;
    int TotalCoins = 0;      // what the customer pays
    bool isServed = false;   // true once the dish has arrived
    bool isClaimed() const;  // true if the dish has arrived or is in flight
    void claim();
};

}  // namespace vantorel
