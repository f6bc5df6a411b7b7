// A bubble that drifts over the map with a gift inside. A tap plays a rewarded ad, which pays the gift.
#pragma once
#include <vector>

#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/scene/routine.h"
#include "engine/ui/text.h"

namespace vantorel {

/// It enters at the right edge of its parent, and destroys its object when it has left at the other edge or has paid.
class AdBubble : public Component {
    COMPONENT(AdBubble, giveRewards, amount, speed, amplitude, frequency)
    ACTIONS(WatchAds)

    std::vector<RewardDataType> giveRewards;
    Ref<Text> amount;  // shows the amount of the first reward
    // In world units and seconds.
    float speed = 5, amplitude = 1, frequency = 1;

    void WatchAds();

    void onWake() override;
    void onUpdate(float seconds) override;

private:
    Routine waitForAd();
    void collected();
    float reach() const;

    double age_ = 0;  // the seconds for which it has drifted
    bool isStopped_ = false, isCollected_ = false;
};

}  // namespace vantorel
