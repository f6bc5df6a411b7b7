// A button of the three serve boosters.
#pragma once
#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/component.h"
#include "engine/object.h"
#include "engine/ui/text.h"

namespace vantorel {

/// Shows the stock, or a lock until the player's level is high enough.
class ServeBoosterButton : public Component {
    COMPONENT(ServeBoosterButton, booster, unlocked, lock, stock, canBeBought)

    RewardType booster = RewardType::InstaServe;
    Ref<Object> unlocked, lock;
    Ref<Text> stock;
    bool canBeBought = true;  // with an empty stock it shows a plus

    void onEnable() override { show(); }
    void onUpdate(float) override { show(); }

private:
    void show();
};

}  // namespace vantorel
