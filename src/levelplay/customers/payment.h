// The animations and sounds of a customer's payment. They are only feedback: the amounts are already counted.
#pragma once
#include "core/vantorel.h"
#include "engine/assets/picture_name.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"
#include "engine/ui/text.h"

namespace vantorel {

/// Coins on the counter beside a customer.
class Payment : public Component {
    COMPONENT(Payment, sum)

    Ref<Text> sum;
    Ref<const Object> customer;
    bool isOnCounter = true;  // false once the coins start to fly

    void add(int coins);

private:
    int coins_ = 0;
};

/// Shows coins on the counter for a moment. Dishes that are served together add to the same pile. In a level whose
/// target is coins, they then fly to the board.
void showCoins(const Object& customer, int coins);
/// Makes a picture, such as a dish or a like, fly to the target's icon on the board.
void flyToBoard(const PictureName&, Vec2 from);

}  // namespace vantorel
