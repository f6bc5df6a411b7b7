// Shows the player's balance of one reward type: <BalanceCounter rewardType="Coin" amount="Amount"/>
#pragma once
#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/motion/tween.h"
#include "engine/ui/text.h"

namespace vantorel {

/// Updates itself. It leaves out rewards that are still flying to their counter.
class BalanceCounter : public Component {
    COMPONENT(BalanceCounter, rewardType, amount)

    RewardType rewardType = RewardType::Coin;
    Ref<Text> amount;  // defaults to the Text on its own object

    void onWake() override;
    void onEnable() override { show(balance()); }
    void onUpdate(float) override;

private:
    int balance() const;  // minutes for the timed kinds
    void show(int);
    void write(int);
    int counted_ = 0;  // the value that it shows or is counting towards
    int shown_ = 0;
    Tween counting_;
};

}  // namespace vantorel
