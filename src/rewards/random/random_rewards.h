// Composes random rewards for a box or a board of covered plates. No type appears twice.
#pragma once
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/base/random.h"
#include "rewards/catalogue/reward_sprites_data.h"
#include "rewards/claim.h"

namespace vantorel {

/// Draws rewards of types that it hasn't drawn before. Every draw returns nothing when no such type is left.
class RewardDraw {
public:
    explicit RewardDraw(Random& random) : random_(random) {}

    /// Draws one of the given types. The group decides the amount: 10 to 49 of a currency, otherwise 1.
    std::optional<RewardDataType> GetUniqueSpecificReward(giftType, std::span<const RewardType>);
    /// Draws any reward that every player can use.
    std::optional<RewardDataType> GetUniqueReward();
    /// Adds a fixed reward, whose type is then not drawn any more.
    RewardDataType place(RewardType, int amount);

private:
    bool isLeft(RewardType) const;

    Random& random_;
    std::vector<RewardType> CurrentlyAddedrewardTypes;
};

/// The types of a group of rewards.
std::vector<RewardType> GetSpecificRewardTypesAr(giftType);

/// Returns the contents of a box. They are fewer than `totalrewardCount` if the types run out.
std::vector<RewardDataType> GetRandomRewardItems(int totalrewardCount, giftType, Random&);
/// Returns the contents of covered plates: coins, other prizes and, unless all plates are good, burnt food. Its plate
/// is random if `badfoodIndex` is not set.
std::vector<RewardDataType> getRandomPlates(int count, bool areAllGood, std::optional<int> badfoodIndex, Random&);

/// Pays random rewards in a box. A box of 4 holds 3.
Shown GenerateRandomRewardBox(RewardBoxType, int totalrewardCount, giftType, bool hasWatchAdButton,
                              const std::string& RewardHeader);

}  // namespace vantorel
