// What a guest gives. All of it is counted at once: this is for the eye and the ear.
#pragma once
#include "core/vantorel.h"
#include "engine/component.h"
#include "engine/object.h"
#include "engine/picture_name.h"
#include "engine/ui/text.h"

namespace vantorel {

/// Coins on the counter beside a guest.
class Payment : public Component {
    COMPONENT(Payment, sum)

    Ref<Text> sum;
    Ref<const Object> guest;
    bool isLying = true;  // and not yet flying

    void add(int coins);

private:
    int coins_ = 0;
};

/// They lie there for a moment: dishes served at once are paid together. Where the level counts coins, they then fly up
/// to its board.
void showCoins(const Object& guest, int coins);
/// A dish or a like flies there, where the level counts those.
void flyToBoard(const PictureName&, Vec2 from);

}  // namespace vantorel
