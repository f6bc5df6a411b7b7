// How much the player has of one kind, anywhere on a screen: <BalanceCounter rewardType="Coin" amount="Amount"/>
#pragma once
#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/motion/tween.h"
#include "engine/ui/text.h"

namespace vantorel {

/// Keeps up by itself. What is still flying to its counter isn't in it.
class BalanceCounter : public Component {
    COMPONENT(BalanceCounter, rewardType, amount)

    RewardType rewardType = RewardType::Coin;
    Ref<Text> amount;  // none: its own object's

    void onWake() override;
    void onEnable() override { show(balance()); }
    void onUpdate(float) override;

private:
    int balance() const;  // minutes for the timed kinds
    void show(int);
    void write(int);
    int counted_ = 0;  // what it tells now, or will tell in a moment
    float shown_ = 0;
    Tween counting_;
};

}  // namespace vantorel
