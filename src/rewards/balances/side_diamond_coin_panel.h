// The balances at the edge of the screen, and all that flies to them and from them.
#pragma once
#include <memory>
#include <string>

#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"
#include "engine/ui/text.h"
#include "rewards/balances/balance_drawer.h"
#include "rewards/balances/reward_target.h"
#include "rewards/payout.h"

namespace vantorel {

/// Outlives scenes. state<BalancesInView>() says what slides in.
class SideDiamondCoinPanel : public Component {
    COMPONENT(SideDiamondCoinPanel, LeftStorage, BoosterStorage, HeartTab, LifeText, flights)

    static inline Ref<SideDiamondCoinPanel> instance;

    Ref<BalanceDrawer> LeftStorage;  // coins and diamonds
    Ref<BalanceDrawer> BoosterStorage, HeartTab;
    Ref<Text> LifeText;
    Ref<Object> flights;  // holds what flies

    /// Brings one of the payout's rewards from a place in the world to its counter. Let go of the payout: it ends when
    /// all have landed, or were cut.
    void Move(std::shared_ptr<Payout>, const RewardDataType&, Vec2 from);
    /// Coins or diamonds that were spent fly from their counter to what they bought.
    void MoveSpent(RewardType, Object& bought);

    void onWake() override;
    void onUpdate(float) override;

private:
    Routine move(std::shared_ptr<Payout>, RewardDataType, Vec2 from);
    Routine moveSpent(RewardType, Ref<Object> bought);
    static std::string livesText();  // how many, or how long they are unlimited
    RewardTarget* targetOf(RewardType) const;
    bool shows(Object&) const;
};

}  // namespace vantorel
