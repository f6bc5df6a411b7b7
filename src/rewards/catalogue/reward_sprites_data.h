// What every reward is called and looks like, and from which level boosters can be used: assets/data/rewards.xml.
#pragma once
#include "levelplay/boosters/reward_catalogue.h"

namespace vantorel {

class RewardSpritesData : public RewardCatalogue {
public:
    PictureName GetRewardSprite(RewardType) const override;
    std::string GetRewardName(RewardType) const override;
    std::string GetRewardDescription(RewardType) const override;
    bool IsBoosterUnlocked(RewardType) const override;
    int GetBoosterUnlockedAt(RewardType) const override;
};

}  // namespace vantorel
