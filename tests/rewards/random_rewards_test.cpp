// What random boxes and covered plates hold.
#include <algorithm>
#include <set>

#include "core/services/ads_service.h"
#include "rewards/random/random_rewards.h"
#include "rewards/reward_sprite_controller.h"
#include "support/game_test.h"

using namespace vantorel;

namespace {

struct RandomRewardsTest : GameTest {
    // A fixed seed makes each run draw the same rewards, so a failure can be repeated.
    Random random{7};

    static bool isBooster(const RewardDataType& reward) {
        // count() gives the number of matches, which serves as a yes or no here. Only an amount of
        // exactly 1 passes.
        return reward.Amount == 1 && std::ranges::count(RewardSpriteController::Boosters, reward.rewardType);
    }
    static bool isMoney(const RewardDataType& reward, int least, int most) {
        return std::ranges::count(RewardSpriteController::CoinsAndDiamonds, reward.rewardType) &&
               reward.Amount >= least && reward.Amount <= most;
    }
    // Tells whether a reward may stand in a place described by one letter. Letters without a case
    // of their own, such as U, accept any reward with a positive amount.
    static bool fits(char slot, const RewardDataType& reward) {
        switch (slot) {
            case 'B':
                return isBooster(reward);
            case 'C':
                return isMoney(reward, 10, 49);
            case 'D':
                return reward.rewardType == RewardType::Diamond && isMoney(reward, 1, 4);
            case 'H':
                return reward.rewardType == RewardType::InfiniteHeartTime && reward.Amount == 60;
            default:
                return reward.Amount > 0;
        }
    }
};

}  // namespace

TEST_F(RandomRewardsTest, ABoxHoldsWhatItsGroupSaysAndNothingTwice) {
    // The length of slots is the number of rewards asked for, and each letter describes the reward
    // at its place. "BDB" asks for three: a booster, then 1 to 4 diamonds, then another booster.
    const struct {
        giftType group;
        std::string slots;
    } boxes[] = {{giftType::Dice, "BDB"},    {giftType::All, "BCHBU"}, {giftType::CookPass, "BCBB"},
                 {giftType::Dice, "BUUUUU"}, {giftType::Other, "B"},   {giftType::FlowerEvent, "BCUB"}};
    for (int run = 0; run < 200; run++) {
        for (const auto& [group, slots] : boxes) {
            const auto rewards = GetRandomRewardItems(int(slots.size()), group, random);
            ASSERT_EQ(rewards.size(), slots.size());
            std::set<RewardType> types;
            for (size_t i = 0; i < slots.size(); i++) {
                EXPECT_TRUE(fits(slots[i], rewards[i])) << slots << " " << i << " " << nameOf(rewards[i].rewardType);
                types.insert(rewards[i].rewardType);
            }
            // A set drops duplicates, so it is as large as the box only if no type was drawn
            // twice.
            EXPECT_EQ(types.size(), slots.size());
        }
    }
}

TEST(InfiniteBoosters, AreShortenedInSteps) {
    // Both edges of each step are tried: 1 and 5 give 3, 6 and 10 give 6, 11 and 15 give 9. From 0
    // and 16 the value comes back unchanged.
    for (auto [minutes, shorter] : {std::pair{0, 0}, {1, 3}, {5, 3}, {6, 6}, {10, 6}, {11, 9}, {15, 9}, {16, 16}})
        EXPECT_EQ(RewardSpriteController::GetNewInfiniteValue(minutes), shorter) << minutes;
}

TEST_F(RandomRewardsTest, ADrawEndsWhenNothingIsLeft) {
    // Asking for more than there is ends the draw early with 15 rewards, instead of repeating a
    // type or searching on without end.
    EXPECT_EQ(GetRandomRewardItems(100, giftType::All, random).size(), 15u);
    RewardDraw draw(random);
    EXPECT_TRUE(draw.GetUniqueSpecificReward(giftType::Badfood, GetSpecificRewardTypesAr(giftType::Badfood)));
    // The draw remembers what it gave. The first call took the only reward of this group, so the
    // second returns an empty result.
    EXPECT_FALSE(draw.GetUniqueSpecificReward(giftType::Badfood, GetSpecificRewardTypesAr(giftType::Badfood)));
}

TEST_F(RandomRewardsTest, OnePlateIsBadUnlessAllAreGood) {
    const auto count = [](const std::vector<RewardDataType>& plates, RewardType type) {
        return std::ranges::count(plates, type, &RewardDataType::rewardType);
    };
    for (int run = 0; run < 50; run++) {
        // The third argument is the place of the bad plate, counted from 0. Left out as {}, there
        // is still exactly one bad plate, but at no promised place.
        const auto plates = getRandomPlates(4, false, 2, random);
        EXPECT_EQ(plates.at(2).rewardType, RewardType::BadFood);
        EXPECT_EQ(count(plates, RewardType::Coin), 1);
        EXPECT_EQ(count(getRandomPlates(4, false, {}, random), RewardType::BadFood), 1);
        // When all plates are good, the requested place is ignored and no plate is bad.
        const auto good = getRandomPlates(4, true, 2, random);
        EXPECT_EQ(good.size(), 4u);
        EXPECT_EQ(count(good, RewardType::BadFood), 0);
    }
    EXPECT_EQ(getRandomPlates(1, false, 0, random).size(), 1u);  // has no room for coins
    EXPECT_EQ(getRandomPlates(9, true, {}, random).size(), 7u);  // has too few prizes
}
