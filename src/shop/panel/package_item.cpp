/*
 * Turns the shop's card data into rewards that can be stored, and finds a card by its product.
 * Cards and grants both rely on this, so they agree on what an item is.
 */
#include "shop/panel/package_item.h"

#include <algorithm>
#include <array>

#include "engine/assets/resource.h"

namespace vantorel {
namespace {

/// The reward of each ItemType, in their order.
constexpr std::array Rewards{RewardType::Diamond,
                             RewardType::Coin,
                             RewardType::ExtraChanceCustomer,
                             RewardType::ExtraChanceTime,
                             RewardType::ExtraChanceThreeConstraint,
                             RewardType::MagicBooster,
                             RewardType::InstaServe,
                             RewardType::InstaCook,
                             RewardType::NoBurn,
                             RewardType::TwoXCoin,
                             RewardType::AutoServeBooster};

}  // namespace

RewardType PackageItem::GetRewardType() const {
    const auto index = size_t(itemType);
    // A value outside the table counts as coins. The table has 11 entries, so 11 or more ends
    // there.
    return index < Rewards.size() ? Rewards[index] : RewardType::Coin;
}

std::vector<RewardDataType> PackageData::rewards(int quantity) const {
    std::vector<RewardDataType> all;
    // The quantity multiplies each amount: 100 diamonds bought three times make one entry of 300.
    for (const PackageItem& item : items) all.push_back({item.GetRewardType(), item.amount * quantity});
    return all;
}

const PackageData* ShopCards::find(const std::string& product) const {
    const auto found = std::ranges::find(packages, product, &PackageData::product);
    // The pointer leads into packages, so it is valid only while that list stays unchanged.
    return found == packages.end() ? nullptr : &*found;
}

const ShopCards& shopCards() { return resource<ShopCards>("shop/cards"); }

}  // namespace vantorel
