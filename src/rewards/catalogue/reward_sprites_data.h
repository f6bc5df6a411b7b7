// Reads each reward's name, picture and unlock level from assets/data/rewards.xml.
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
