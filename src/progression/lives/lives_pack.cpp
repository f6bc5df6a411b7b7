/*
 * Defines the contents of the lives pack and grants them when it is bought.
 */
#include "progression/lives/lives_pack.h"

#include "core/services/purchase_cart.h"
#include "core/services/purchases.h"
#include "core/store/my_db.h"
#include "engine/scene/game.h"
#include "progression/lives/lives_panels.h"

namespace vantorel {

// Two packs give 6 of each booster and 200 diamonds, but still 30 unlimited minutes.
std::vector<RewardDataType> livesPack(int quantity) {
    return {{RewardType::NoBurn, 3 * quantity},          {RewardType::InstaCook, 3 * quantity},
            {RewardType::ExtraChanceTime, 3 * quantity}, {RewardType::TwoXCoin, 3 * quantity},
            {RewardType::Diamond, 100 * quantity},       {RewardType::InfiniteHeartTime, 30}};
}

void sellLivesPack() {
    state<Purchases>().add(LivesPackProduct, {.grant = [](const Purchase& purchase) {
                               const std::vector<RewardDataType> rewards = livesPack(purchase.quantity);
                               // The rewards are stored before the cart shows them, so they don't
                               // depend on the display.
                               for (const RewardDataType& reward : rewards)
                                   MyDB::SaveRewardData(reward.rewardType, reward.Amount);
                               service<PurchaseCart>().show(rewards, [] {
                                   // The lives popup may not have been built, for example if the
                                   // pack was bought elsewhere.
                                   if (auto* panel = builtPopup<MainHeartPanel>()) panel->ClosePanel();
                               });
                               return livesPack();
                           }});
}

}  // namespace vantorel
