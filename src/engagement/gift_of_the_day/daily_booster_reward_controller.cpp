/*
 * Shows the gift as a wrapped box with a button, or as an empty box with a countdown. collectable_
 * remembers which of the two is on screen, and onUpdate redraws the card only when GiftOfTheDay
 * disagrees with it.
 */
#include "engagement/gift_of_the_day/daily_booster_reward_controller.h"

#include "core/time/base_timer.h"
#include "core/time/global_timer_script.h"
#include "engagement/gift_of_the_day/gift_of_the_day.h"
#include "levelplay/boosters/reward_catalogue.h"

namespace vantorel {

DEFINE_COMPONENT(DailyBoosterRewardController)

void DailyBoosterRewardController::InitRewardUI() {
    collectable_ = GiftOfTheDay::CanCollectRewardToday();
    closed->setActive(collectable_);
    CollectButton->setActive(collectable_);
    opened->setActive(!collectable_);
    TimerObject->setActive(!collectable_);
    // Without a gift to collect, GetReward isn't called and the old picture stays.
    if (!collectable_) return;
    const RewardDataType gift = GiftOfTheDay::GetReward();
    RewardImage->picture = service<RewardCatalogue>().GetRewardSprite(gift.rewardType);
    BoosterAmount->text = gift.GetAmountString();
}

void DailyBoosterRewardController::CollectTodaysReward() {
    GiftOfTheDay::CollectTodaysReward(&RewardImage->object());
    // Redraws at once instead of waiting for the next update.
    InitRewardUI();
}

void DailyBoosterRewardController::onUpdate(float) {
    if (GiftOfTheDay::CanCollectRewardToday() != collectable_) InitRewardUI();  // a new day has begun
    if (!collectable_) TimerText->text = BaseTimer::text(GlobalTimerScript::GetTimer24());
}

}  // namespace vantorel
