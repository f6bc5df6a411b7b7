// Matches dishes to the orders of the customers at the counter.
#pragma once
#include <string>
#include <vector>

#include "engine/motion/tween.h"
#include "leveldata/order.h"
#include "levelplay/customers/customer_master.h"

namespace vantorel {

class CustomerFoodServeHandle : public Component {
    COMPONENT(CustomerFoodServeHandle)

    static inline Ref<CustomerFoodServeHandle> instance;

    std::vector<Ref<CustomerMaster>> ActiveCustomers;  // at the counter, in order of arrival

    /// Adds the order's dishes, with their prices, to the customer's bubble. The customer can then walk in.
    void spawnItemsInCustomerBox(CustomerMaster&, const Order&);
    /// Finds the least patient customer who is waiting for this dish, and claims and returns that order entry, so that
    /// the next dish goes elsewhere. Returns null if no customer wants the dish.
    TotalCoinsForFood* FindItemWhoNeedsIT(const std::string& code);
    /// Returns the dishes of the order that are neither served nor in flight.
    static std::vector<TotalCoinsForFood*> missingItems(const CustomerMaster&);
    /// Returns the least patient customer who is still missing a dish, or null.
    CustomerMaster* GetCustomerWithLowestFillAmount() const;
    /// Shakes the object and plays a sound, as feedback for a tap that does nothing.
    static void InvalidClickPreafabSpawn(Object& tapped);

    void onWake() override;

private:
    Tween refusal_;
};

}  // namespace vantorel
