// The shopping cart that shows what a purchase has granted. It rolls in, collects the items, lets each fly to its
// counter and rolls out.
#pragma once
#include <memory>
#include <vector>

#include "core/vantorel.h"
#include "engine/motion/tween.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"
#include "rewards/payout.h"

namespace vantorel {

class OfferPurchaseEffect : public Component {
    COMPONENT(OfferPurchaseEffect, cart, wheels, inside, items)

    Ref<Object> cart;
    std::vector<Ref<Object>> wheels;
    Ref<Object> inside;  // the items lie here, between the back and the front of the cart
    Ref<Object> items;   // they appear here first

    /// Shows the payout, and then destroys its own object. The payout's show ends with it.
    void Activate(std::shared_ptr<Payout>);

    void onDestroy() override;

private:
    Routine play(std::shared_ptr<Payout>);
    Object& present(const RewardDataType&, size_t index, size_t count);
    Tween roll(float x, Ease);
    void drop(Object& item, size_t index, size_t count);
};

/// Provides PurchaseCart.
void provideCart();

}  // namespace vantorel
