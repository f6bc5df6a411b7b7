// The names and pictures of rewards. The rewards module provides them.
#pragma once
#include <string>

#include "core/service.h"
#include "core/store/reward.h"
#include "engine/assets/picture_name.h"

namespace vantorel {

class RewardCatalogue {
public:
    virtual ~RewardCatalogue() = default;
    virtual PictureName GetRewardSprite(RewardType) const { return {}; }
    // These return English texts. Translate them where they are shown.
    virtual std::string GetRewardName(RewardType) const { return {}; }
    /// The name beside an amount. Translate it with the amount, which chooses the plural form: "1 Diamond".
    virtual std::string countedName(RewardType) const { return {}; }
    virtual std::string GetRewardDescription(RewardType) const { return {}; }
    virtual bool IsBoosterUnlocked(RewardType) const { return true; }
    virtual int GetBoosterUnlockedAt(RewardType) const { return 0; }  // returns a level number
};

}  // namespace vantorel
