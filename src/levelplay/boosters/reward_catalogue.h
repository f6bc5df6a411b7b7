// What rewards are called and look like. The rewards room provides all of them; alone, a level knows its boosters.
#pragma once
#include <string>

#include "core/service.h"
#include "core/store/reward.h"
#include "engine/assets/picture_name.h"

namespace vantorel {

class RewardCatalogue {
public:
    virtual ~RewardCatalogue() = default;
    virtual PictureName GetRewardSprite(RewardType) const;
    // In English, to be translated where they are shown.
    virtual std::string GetRewardName(RewardType) const;
    virtual std::string GetRewardDescription(RewardType) const;
    virtual bool IsBoosterUnlocked(RewardType) const { return true; }
    virtual int GetBoosterUnlockedAt(RewardType) const { return 0; }  // the level
};

}  // namespace vantorel
