// The button of a serve booster.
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
    Ref<Object> badge, plus;  // the badge shows the stock; the plus replaces it at zero
    Ref<Text> stock;
    bool canBeBought = true;  // if false, the button is disabled when the stock is empty

    void onEnable() override { show(); }
    void onUpdate(float) override { show(); }

private:
    void show();
};

}  // namespace vantorel
