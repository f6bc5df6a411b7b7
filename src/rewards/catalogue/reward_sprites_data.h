// Reads each reward's name, picture, group and unlock level from assets/data/rewards.xml.
#pragma once
#include <vector>

#include "levelplay/boosters/reward_catalogue.h"

namespace vantorel {

/// The group of a reward in random boxes. It decides how much of the reward a box holds.
ENUM(giftType, VaruDeliverCard = 0, SignatureDish = 1, BoosterReward = 2, CoinsAndDiamond = 3, Badfood = 4, Dice = 5,
     Grocery = 6, Other = 7, All = 8, FlowerEvent = 9, PickPlate = 10, SpringSeason = 11, LikeTizzo = 12, CookPass = 13)

struct GivenRewardNew {
    RewardType rewardType = RewardType::Coin;
    giftType GiftType = giftType::Other;
    PictureName RewardImage;
    std::string Name, Description;
    std::string CountedName;  // has plural forms; empty: the name doesn't inflect
    int UnlockedAtLevel = 0;
    RECORD(GivenRewardNew, rewardType, GiftType, RewardImage, Name, Description, CountedName, UnlockedAtLevel)
};

class RewardSpritesData : public RewardCatalogue {
public:
    static const std::vector<GivenRewardNew>& RewardSprites();  // one for each type

    PictureName GetRewardSprite(RewardType) const override;
    std::string GetRewardName(RewardType) const override;
    std::string countedName(RewardType) const override;
    std::string GetRewardDescription(RewardType) const override;
    bool IsBoosterUnlocked(RewardType) const override;
    int GetBoosterUnlockedAt(RewardType) const override;
};

}  // namespace vantorel
