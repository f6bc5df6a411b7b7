// Shows the balances at the edge of the screen, and animates the rewards that fly to and from them.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "rewards/balances/balance_drawer.h"
#include "rewards/balances/reward_target.h"
#include "rewards/payout.h"

namespace vantorel {

/// It outlives scenes. BalancesInView controls which balances slide in.
class SideDiamondCoinPanel : public Component {
    COMPONENT(SideDiamondCoinPanel, LeftStorage, BoosterStorage, HeartTab, LifeText, HeartImg, flights, plusBtns)
    ACTIONS(OpenPurchasePanel)

    static inline Ref<SideDiamondCoinPanel> instance;

    Ref<BalanceDrawer> LeftStorage;  // coins and diamonds
    Ref<BalanceDrawer> BoosterStorage, HeartTab;
    Ref<Text> LifeText;
    Ref<Image> HeartImg;
    Ref<Object> flights;  // the parent of the flying icons
    std::vector<Ref<Object>> plusBtns;

    void OpenPurchasePanel(int page);

    /// Flies one of the payout's rewards from a world position to its counter. The flight holds the payout until it
    /// lands or is stopped, so the caller can release its own pointer.
    void Move(std::shared_ptr<Payout>, const RewardDataType&, Vec2 from);
    /// Flies spent coins or diamonds from their counter to the purchase.
    void moveSpent(RewardType, Object& bought);
    /// Returns where rewards of this type land, or null. Hold its `wanted` to let a balance slide in.
    RewardTarget* targetOf(RewardType) const;
    /// Keeps the balances that these rewards change on the screen, until the owner drops them or is destroyed.
    void holdBalances(const std::vector<RewardDataType>&, const Mortal& owner) const;
    void dropBalances(const Mortal& owner) const;

    void onWake() override;
    void onUpdate(float) override;

private:
    Routine move(std::shared_ptr<Payout>, RewardDataType, Vec2 from);
    void UpdateHeartText();
    bool shows(Object&) const;
};

}  // namespace vantorel
