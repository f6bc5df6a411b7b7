/*
 * Composes random rewards from the type lists of RewardSpriteController and the rows of
 * RewardSpritesData. For a box, a string of slot letters chosen by group and count is read from
 * left to right, and one RewardDraw shared by all slots remembers the types already used. Covered
 * plates take another path: a shuffled list of prizes, with one place set aside for coins and one
 * for burnt food. GenerateRandomRewardBox passes a finished box on to claim.
 */
#include "rewards/random/random_rewards.h"

#include <algorithm>
#include <array>
#include <stdexcept>
#include <string_view>

#include "engine/scene/game.h"
#include "rewards/reward_sprite_controller.h"

namespace vantorel {
namespace {

using Pools = RewardSpriteController;
using enum RewardType;

// The types that a U slot may give. Rows of other types in RewardSpritesData are skipped by
// GetUniqueReward, so a new type must be added here before it can turn up there.
constexpr std::array Drawable{Coin,
                              Diamond,
                              MagicBooster,
                              InstaServe,
                              CandyBooster,
                              InstaCook,
                              NoBurn,
                              TwoXCoin,
                              ExtraChanceCustomer,
                              ExtraChanceTime,
                              ExtraChanceThreeConstraint,
                              AutoServeBooster,
                              SpoonPass,
                              DuskmoorPass,
                              NormalHeart};

/// What each box of 1 to 5 rewards holds. B: a booster, C: coins or diamonds, D: a few diamonds, H: an hour of
/// unlimited lives, U: anything.
struct Composition {
    // The string at index n - 1 describes a box of n rewards and must have n letters. D and H are
    // placed without checking for repeats, so a D has to come before any C or U, which could draw
    // diamonds first.
    giftType group;
    std::array<std::string_view, 5> slots;
};
constexpr Composition Compositions[] = {
    {giftType::VaruDeliverCard, {"B", "BB", "BCB", "BCUB", "BCUBB"}},
    {giftType::Dice, {"B", "BB", "BDB", "BUUU", "BCHBB"}},
    {giftType::All, {"B", "BC", "BCU", "BCUB", "BCHBU"}},
    {giftType::FlowerEvent, {"B", "BB", "BCB", "BCUB", "BCHBB"}},
};
constexpr std::array<std::string_view, 5> OtherGroups{"B", "BC", "BCB", "BCBB", "BCHBU"};

// Picks the letters for a box. Groups without a row of their own use OtherGroups, and boxes of
// more than 5 get one booster and then U for the rest, so 7 gives "BUUUUUU".
std::string slotsOf(giftType group, int count) {
    if (count < 1) throw std::invalid_argument("a box needs at least one reward");
    const auto own = std::ranges::find(Compositions, group, &Composition::group);
    const auto& slots = own == std::end(Compositions) ? OtherGroups : own->slots;
    if (count <= int(slots.size())) return std::string(slots[size_t(count) - 1]);
    return "B" + std::string(size_t(count) - 1, 'U');
}

// The upper bound of a range is excluded, so coins come to 10 to 99 and diamonds to 1 to 4.
int amountOf(const GivenRewardNew& row, Random& random) {
    if (row.GiftType != giftType::CoinsAndDiamond) return 1;
    return row.rewardType == Coin ? random.range(10, 100) : random.range(1, 5);
}

}  // namespace

// ---- single draws

bool RewardDraw::isLeft(RewardType type) const { return !std::ranges::count(CurrentlyAddedrewardTypes, type); }

RewardDataType RewardDraw::place(RewardType type, int amount) {
    CurrentlyAddedrewardTypes.push_back(type);
    return {type, amount};
}

std::optional<RewardDataType> RewardDraw::GetUniqueSpecificReward(giftType group, std::span<const RewardType> types) {
    std::vector<RewardType> left;
    std::ranges::copy_if(types, std::back_inserter(left), [this](RewardType type) { return isLeft(type); });
    if (left.empty()) return {};
    const RewardType drawn = random_.pick(left);
    // Outside the currencies the comparison itself is the amount: true becomes 1, and false, for
    // burnt food, becomes 0.
    return place(drawn, group == giftType::CoinsAndDiamond ? random_.range(10, 50) : group != giftType::Badfood);
}

std::optional<RewardDataType> RewardDraw::GetUniqueReward() {
    std::vector<const GivenRewardNew*> left;
    for (const GivenRewardNew& row : RewardSpritesData::RewardSprites())
        if (std::ranges::count(Drawable, row.rewardType) && isLeft(row.rewardType)) left.push_back(&row);
    if (left.empty()) return {};
    const GivenRewardNew& drawn = *random_.pick(left);
    return place(drawn.rewardType, amountOf(drawn, random_));
}

std::vector<RewardType> GetSpecificRewardTypesAr(giftType group) {
    const auto listOf = [](std::span<const RewardType> types) { return std::vector(types.begin(), types.end()); };
    switch (group) {
        case giftType::VaruDeliverCard:
            return listOf(Pools::Cards);
        case giftType::SignatureDish:
            return listOf(Pools::Dishes);
        case giftType::CoinsAndDiamond:
            return listOf(Pools::CoinsAndDiamonds);
        case giftType::Dice:
            return {Spoon};
        case giftType::Grocery:
            return listOf(Pools::Groceries);
        case giftType::Other:
            return listOf(Pools::OtherRewards);
        case giftType::FlowerEvent:
            return {Flower};
        case giftType::Badfood:
            return {BadFood};
        // Joins 10 boosters, 4 cards and burnt food into 15 types.
        case giftType::PickPlate: {
            std::vector<RewardType> types = listOf(Pools::Boosters);
            types.insert(types.end(), Pools::Cards.begin(), Pools::Cards.end());
            types.push_back(BadFood);
            return types;
        }
        default:
            return listOf(Pools::Boosters);
    }
}

// ---- whole boxes

std::vector<RewardDataType> GetRandomRewardItems(int totalrewardCount, giftType group, Random& random) {
    RewardDraw draw(random);
    const auto fill = [&](char slot) -> std::optional<RewardDataType> {
        switch (slot) {
            case 'B':
                return draw.GetUniqueSpecificReward(giftType::BoosterReward, Pools::Boosters);
            case 'C':
                return draw.GetUniqueSpecificReward(giftType::CoinsAndDiamond, Pools::CoinsAndDiamonds);
            case 'D':
                // This amount is 1 to 4, smaller than the 10 to 49 that a C slot gives when it
                // draws diamonds.
                return draw.place(Diamond, random.range(1, 5));
            case 'H':
                return draw.place(InfiniteHeartTime, 60);
            default:
                return draw.GetUniqueReward();
        }
    };
    std::vector<RewardDataType> rewards;
    // A slot that finds no unused type is left out. Boosters are all among the 15 Drawable types,
    // so a count of 20 returns 15 rewards at most.
    for (const char slot : slotsOf(group, totalrewardCount))
        if (const auto reward = fill(slot)) rewards.push_back(*reward);
    return rewards;
}

std::vector<RewardDataType> getRandomPlates(int count, bool areAllGood, std::optional<int> badfoodIndex,
                                            Random& random) {
    // The argument of value_or is evaluated in any case, so one random number is used up even when
    // the index is given.
    const int bad = badfoodIndex.value_or(random.range(0, count));
    std::vector<int> others;
    for (int i = 0; i < count; i++)
        if (i != bad) others.push_back(i);
    // Coins never take the place of the burnt food, even if all plates are good and that place
    // gets a prize instead. With a single plate no place is left, and -1 matches no index.
    const int coins = others.empty() ? -1 : random.pick(others);
    std::vector<RewardDataType> prizes{
        {Diamond, random.range(1, 3)}, {MagicBooster, 1}, {InstaServe, 1}, {NoBurn, 1}, {InstaCook, 1},
        {AutoServeBooster, 1}};
    random.shuffle(prizes);

    std::vector<RewardDataType> plates;
    for (int i = 0; i < count; i++) {
        if (i == bad && !areAllGood) {
            plates.push_back({BadFood, 0});
        } else if (i == coins) {
            plates.push_back({Coin, random.range(10, 30)});
        } else {
            // Six prizes, the coins and the burnt food fill 8 plates, or 7 if all are good. A
            // larger count ends here and returns a shorter list.
            if (prizes.empty()) break;
            plates.push_back(prizes.front());
            prizes.erase(prizes.begin());
        }
    }
    return plates;
}

Shown GenerateRandomRewardBox(RewardBoxType box, int totalrewardCount, giftType group, bool hasWatchAdButton,
                              const std::string& RewardHeader) {
    // The reduction from 4 to 3 applies only here; GetRandomRewardItems called directly still
    // returns up to 4.
    const int count = totalrewardCount == 4 ? 3 : totalrewardCount;
    return claim({.header = RewardHeader, .box = box, .allowDouble = hasWatchAdButton, .doublesAll = hasWatchAdButton},
                 GetRandomRewardItems(count, group, game().random), NoMark);
}

}  // namespace vantorel
