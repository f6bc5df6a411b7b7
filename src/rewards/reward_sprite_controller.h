// The groups of reward types.
#pragma once
#include <array>
#include <string>

#include "core/store/reward.h"

namespace vantorel {

// Fixed lists that the random rewards draw from. A change to a list changes the odds and contents
// of boxes as well as what GetSpecificRewardTypesAr returns.
class RewardSpriteController {
public:
    static constexpr std::array CoinsAndDiamonds{RewardType::Coin, RewardType::Diamond};
    // GetSpecificRewardTypesAr also falls back to this list for groups that it doesn't name. A new
    // booster is drawn by B slots at once, but by U slots only when it is in Drawable too.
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
    // Kept apart from Boosters, so B slots don't draw these.
    static constexpr std::array InfiniteBoosters{RewardType::InstaCookInfinite, RewardType::NoBurnInfinite,
                                                 RewardType::TwoXCoinInfinite, RewardType::AutoServeInfinite};

    /// Shortens an infinite booster: up to 5, 10 and 15 minutes become 3, 6 and 9. Others stay as they are.
    static constexpr int GetNewInfiniteValue(int minutes) {
        // The integer division rounds up to steps of five: 7 gives 11 / 5 = 2, then 2 * 3 = 6. The
        // order matters, since multiplying first would give 33 / 5 = 6 here but 27 / 5 = 5 instead
        // of 3 for 5 minutes.
        return minutes >= 1 && minutes <= 15 ? (minutes + 4) / 5 * 3 : minutes;
    }
    /// Returns what the season pass with this id collects in levels.
    static RewardType GetSeasonPassRewardType(const std::string& /*passID*/) { return RewardType::CookPassStar; }
};

}  // namespace vantorel
