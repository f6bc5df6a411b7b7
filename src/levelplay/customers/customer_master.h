// A guest: an order, patience, and thanks.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/component.h"
#include "engine/object.h"
#include "levelplay/customers/total_coins_for_food.h"

namespace vantorel {

class CustomerMaster : public Component {
    COMPONENT(CustomerMaster, FoodItemContainer)

    Ref<Object> FoodItemContainer;  // the order bubble, which holds a TotalCoinsForFood for each dish

    // ---- the order
    std::vector<TotalCoinsForFood*> items() const;  // not yet served
    bool IsCustomerSatisfied = false;
    /// Stands at the counter and can be served: the object is tagged "ActiveCustomer".
    bool isActive() const;
    /// A dish has arrived, by hand or by a booster: the guest pays, perhaps tips or likes it, and leaves after the last
    /// one. Each dish and each guest counts once; false: it had been served.
    bool serve(TotalCoinsForFood&);

    // ---- patience
    float CustomerWaitTime = 24;                           // seconds
    float MyFillAmount = 1;                                // what is left: 1 to 0
    bool IsRunUpdate = false;                              // it drains
    bool IsInTutorial = false, ApplyCandyBooster = false;  // but not now
    void ResetFillers();                                   // full again

    void onUpdate(float seconds) override;
    void onDisable() override;
};

}  // namespace vantorel
