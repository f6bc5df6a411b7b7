// The button on the upgrade screen that gives coins for a rewarded ad. A downloaded table can change the reward.
#pragma once
#include <vector>

#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/ui/text.h"

namespace vantorel {

class WatchAdForCoinBtn : public Component {
    COMPONENT(WatchAdForCoinBtn, upgradeWatchAdData, watchAdRewardAmount)
    ACTIONS(OnClickWatchAdButton)

    std::vector<RewardDataType> upgradeWatchAdData;  // built in; the first one is given
    Ref<Text> watchAdRewardAmount;

    void OnClickWatchAdButton();
    void onEnable() override;

private:
    const RewardDataType& reward() const;
};

}  // namespace vantorel
