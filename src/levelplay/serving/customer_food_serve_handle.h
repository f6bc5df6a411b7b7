// Brings dishes and orders together.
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

    /// Fills the customer's bubble with priced dishes; then the customer may walk in.
    void SpawnItemsInCustomerBox(CustomerMaster&, const Order&);
    /// The least patient customer at the counter who still waits for this dish. The place is claimed, so that the next
    /// dish goes elsewhere. Null: nobody wants it.
    TotalCoinsForFood* FindItemWhoNeedsIT(const std::string& code);
    /// Dishes of the order that are neither served nor on their way.
    static std::vector<TotalCoinsForFood*> MissingItems(const CustomerMaster&);
    /// The least patient customer at the counter who misses a dish. Null: nobody does.
    CustomerMaster* GetCustomerWithLowestFillAmount() const;
    /// Answers every tap that can't do anything.
    static void InvalidClickPreafabSpawn(Object& tapped);

    void onWake() override;

private:
    Tween refusal_;
};

}  // namespace vantorel
