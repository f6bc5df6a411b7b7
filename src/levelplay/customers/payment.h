// The animations and sounds of a customer's payment. They are only feedback: the amounts are already counted.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"
#include "engine/ui/text.h"

namespace vantorel {

/// Coins on the counter beside a customer.
class Payment : public Component {
    COMPONENT(Payment, sum)

    Ref<Text> sum;
    Ref<const Object> customer;
    double time = 0;  // the real time of the serve

    void add(int coins);

private:
    int coins_ = 0;
};

/// Shows coins on the counter after the dish's check mark. Dishes that are served together add to the same pile. In a
/// level whose target is coins, they then fly to the board.
void showCoins(const Object& customer, int coins);

}  // namespace vantorel
