/*
 * Keeps the rules of one run. What lies under the lids is fixed by deal before the player chooses;
 * pick then gathers the reward and climbs, or stops at burnt food until playAgain deals the same
 * step anew.
 */
#include "events/solo/pick_plate/pick_plate_run.h"

#include <algorithm>

#include "engine/scene/game.h"
#include "events/framework/reward_sums.h"
#include "rewards/random/random_rewards.h"

namespace vantorel {

void PickPlateRun::deal(std::optional<int> badFoodPlate) {
    constexpr int StepsToTheNextSafeOne = 5;
    // Step 1, each fifth step (5, 10, up to 40) and a step dealt after a continue ask for plates
    // without burnt food.
    const bool areAllGood = step_ == 1 || step_ % StepsToTheNextSafeOne == 0 || isPlayAgain_;
    plates_ = getRandomPlates(Plates, areAllGood, badFoodPlate, game().random);
}

bool PickPlateRun::hideBadFood(int plate) {
    if (isPlayAgain_ || plates_.at(size_t(plate)).rewardType == RewardType::BadFood) return false;
    deal(plate);
    return true;
}

void PickPlateRun::pick(int plate) {
    const RewardDataType reward = plates_.at(size_t(plate));
    // The protection covers one pick only, so it must end before the next step is dealt.
    isPlayAgain_ = false;
    if (reward.rewardType == RewardType::BadFood) {
        state_ = State::BurntFood;
        return;
    }
    addRewards(gathered_, {reward});
    entries_.push_back({step_, reward});
    if (step_ == Steps) {
        state_ = State::Cleared;
        return;
    }
    step_++;
    deal({});
}

void PickPlateRun::playAgain() {
    OverCounter++;
    isPlayAgain_ = true;
    state_ = State::Picking;
    deal({});
}

void PickPlateRun::skip(int steps) {
    step_ = std::min(step_ + steps, Steps);
    deal({});
}

}  // namespace vantorel
