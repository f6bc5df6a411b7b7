// What a customer gives. All of it is counted at once: this is for the eye and the ear.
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
    bool isLying = true;  // and not yet flying

    void add(int coins);

private:
    int coins_ = 0;
};

/// They lie there for a moment: dishes served at once are paid together. Where the level counts coins, they then fly up
/// to its board.
void showCoins(const Object& customer, int coins);
/// A dish or a like flies there, where the level counts those.
void flyToBoard(const PictureName&, Vec2 from);

}  // namespace vantorel
