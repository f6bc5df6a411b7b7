// A button of the three serve boosters.
#pragma once
#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"
#include "engine/ui/text.h"

namespace vantorel {

/// Shows the stock, or a lock until the player's level is high enough.
class ServeBoosterButton : public Component {
    COMPONENT(ServeBoosterButton, booster, unlocked, lock, badge, stock, plus, canBeBought)

    RewardType booster = RewardType::InstaServe;
    Ref<Object> unlocked, lock;
    Ref<Object> badge, plus;  // with the stock, or when there is none
    Ref<Text> stock;
    bool canBeBought = true;  // else it is grey with an empty stock

    void onEnable() override { show(); }
    void onUpdate(float) override { show(); }

private:
    void show();
};

}  // namespace vantorel
