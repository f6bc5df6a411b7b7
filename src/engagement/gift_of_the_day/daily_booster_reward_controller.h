// The card of the gift of the day in the shop.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"

namespace vantorel {

class DailyBoosterRewardController : public Component {
    COMPONENT(DailyBoosterRewardController, closed, opened, RewardImage, BoosterAmount, CollectButton, TimerObject,
              TimerText)
    ACTIONS(CollectTodaysReward)

    Ref<Object> closed, opened;  // the wrapped box with today's booster, and the empty box
    Ref<Image> RewardImage;
    Ref<Text> BoosterAmount, TimerText;
    Ref<Object> CollectButton, TimerObject;

    void CollectTodaysReward();
    void onEnable() override { InitRewardUI(); }
    void onUpdate(float) override;

private:
    void InitRewardUI();
    bool collectable_ = false;
};

}  // namespace vantorel
