// The groups of reward types, and shorthands for `claim` and `showStored`.
#pragma once
#include <array>

#include "core/store/sprefs.h"
#include "rewards/claim.h"

namespace vantorel {

class RewardSpriteController {
public:
    // ---- the groups from which rewards are drawn
    static constexpr std::array CoinsAndDiamonds{RewardType::Coin, RewardType::Diamond};
    static constexpr std::array Boosters{RewardType::MagicBooster,        RewardType::CandyBooster,
                                         RewardType::InstaServe,          RewardType::InstaCook,
                                         RewardType::ExtraChanceTime,     RewardType::ExtraChanceThreeConstraint,
                                         RewardType::ExtraChanceCustomer, RewardType::NoBurn,
                                         RewardType::AutoServeBooster,    RewardType::TwoXCoin};
    static constexpr std::array Cards{RewardType::BronzeCard, RewardType::SilverCard, RewardType::GoldCard,
                                      RewardType::PinkCard};
    static constexpr std::array OtherRewards{RewardType::InfiniteHeartTime, RewardType::Key,
                                             RewardType::DishHarvestTarget, RewardType::Spoon, RewardType::Flower};
    static constexpr std::array Dishes{RewardType::Dish1, RewardType::Dish2, RewardType::Dish3, RewardType::Dish4};
    static constexpr std::array Groceries{RewardType::GrossaryFood1, RewardType::GrossaryFood2,
                                          RewardType::GrossaryFood3, RewardType::GrossaryFood4,
                                          RewardType::GrossaryFood5};
    static constexpr std::array InfiniteBoosters{RewardType::InstaCookInfinite, RewardType::NoBurnInfinite,
                                                 RewardType::TwoXCoinInfinite, RewardType::AutoServeInfinite};

    /// Shortens an infinite booster: up to 5, 10 and 15 minutes become 3, 6 and 9. Others stay as they are.
    static constexpr int GetNewInfiniteValue(int minutes) {
        return minutes >= 1 && minutes <= 15 ? (minutes + 4) / 5 * 3 : minutes;
    }
    /// Returns what the season pass with this id collects in levels.
    static RewardType GetSeasonPassRewardType(const std::string& /*passID*/) { return RewardType::CookPassStar; }
    /// True if the event whose status is stored under this key is running.
    static bool CheckActiveEvents(const std::string& key) { return SPrefs::GetString(key) == "Yes"; }

    // ---- paying
    // If `hasSetInplayerPrefs` is false, the rewards are only shown: the caller stores them, usually in `mark`.
    static Shown GenerateSpecifieRewardsList(RewardBoxType box, const std::vector<RewardDataType>& rewards,
                                             bool hasSetInplayerPrefs, const std::string& RewardHeader,
                                             const ClaimMark& mark) {
        return pay({.header = RewardHeader, .box = box}, rewards, hasSetInplayerPrefs, mark);
    }
    static Shown GenerateSpecificReward(RewardBoxType box, const RewardDataType& reward, bool hasSetInplayerPrefs,
                                        const std::string& RewardHeader, const ClaimMark& mark) {
        return pay({.header = RewardHeader, .box = box}, {reward}, hasSetInplayerPrefs, mark);
    }
    /// Lets the rewards fly from `startPos` to their counters, without a box.
    static Shown AutoMoveRewardAnimation(Ref<Object> startPos, const std::vector<RewardDataType>& rewards,
                                         bool hasSetInplayerPrefs, const std::string& RewardHeader,
                                         const ClaimMark& mark) {
        return pay({.header = RewardHeader, .box = RewardBoxType::None, .flyFrom = startPos}, rewards,
                   hasSetInplayerPrefs, mark);
    }

private:
    static Shown pay(const RewardSource& source, const std::vector<RewardDataType>& rewards, bool store,
                     const ClaimMark& mark) {
        if (store) return claim(source, rewards, mark);
        if (mark) SPrefs::transaction(mark);
        return showStored(source, rewards);
    }
};

}  // namespace vantorel
