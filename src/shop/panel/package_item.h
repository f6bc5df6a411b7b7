// What a pack of the shop contains.
#pragma once
#include <string>
#include <vector>

#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/assets/picture_name.h"
#include "engine/data/describe.h"
#include "ui/colour_row.h"

namespace vantorel {

/// The kinds of items in packs. The data files name them.
ENUM(ItemType, Diamond = 0, Coin = 1, ExtraCustomer = 2, ExtraTime = 3, ExtraChance = 4, Magic = 5, InstaServe = 6,
     InstaCook = 7, NoBurn = 8, TwoXCoin = 9, AutoServe = 10)

struct PackageItem {
    ItemType itemType = ItemType::Diamond;
    int amount = 0;
    RECORD(PackageItem, itemType, amount)

    RewardType GetRewardType() const;
};

/// A card of the shop that sells a product. A pack has more than diamonds.
struct PackageData {
    std::string product;
    PictureName picture;
    ColourRow colour = ColourRow::Teal;
    int discount = 0;  // per cent; the card then shows the price without it
    std::vector<PackageItem> items;
    RECORD(PackageData, product, picture, colour, discount, items)

    bool isPack() const { return items.size() > 1; }
    /// The rewards of this many packs.
    std::vector<RewardDataType> rewards(int quantity = 1) const;
};

/// The shop's cards: assets/data/shop/cards.xml
struct ShopCards {
    std::vector<PackageData> packages;
    std::vector<int> boosterPrices;  // in diamonds, in the order of BoosterPanelHandler::BoosterType
    RECORD(ShopCards, packages, boosterPrices)

    const PackageData* find(const std::string& product) const;
};
const ShopCards& shopCards();

}  // namespace vantorel
