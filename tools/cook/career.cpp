#include "career.h"

#include <algorithm>

using namespace vantorel;

namespace {

constexpr int FirstLevelWithUpgrades = 5;  // the game first leads to the upgrades one level earlier

/// Returns the coins that a player has at the truck's first level.
float purseAt(int truck) { return truck == 1 ? 800 : truck <= 3 ? 1500 : 4000; }

/// Buys the cheapest upgrades before a level, as players do, and keeps some coins in reserve.
void buyUpgrades(const TruckMenu& menu, int level, UpgradeLevels& owned, float& coins) {
    constexpr float MostSpent = .7f;  // of the coins, for one upgrade
    while (level >= FirstLevelWithUpgrades) {
        const ItemMaster* best = nullptr;
        int price = 0;
        for (const ItemMaster& item : menu.items) {
            const size_t next = size_t(owned[item.ItemID]) + 1;
            // An item that this level unlocks can't have been upgraded before it.
            if (item.MinimumLevelRequiredForUpgrade >= level || next >= item.UpgradeCost.size()) continue;
            if (!best || item.UpgradeCost[next] < price) best = &item, price = item.UpgradeCost[next];
        }
        if (!best || float(price) > coins * MostSpent) return;
        coins -= float(price);
        owned[best->ItemID]++;
    }
}

/// Returns how many customers come. In a timed level, these are at most as many as there are orders, because its time
/// suits them.
int customersOf(const LevelConfig& level) {
    if (level.mainConstraint == MainConstraint::CUSTOMERS) return level.constraintValue;
    constexpr float WalkIn = 4, BetweenSpawns = .2f;  // seconds
    const float later = (float(level.constraintValue) - WalkIn) / (level.nextCustomerTime + BetweenSpawns);
    return std::min(int(level.orders.size()), 1 + level.initialCustomerSpawns + std::max(0, int(later)));
}

/// The same as TruckMenu::price() without the tuning, which needs a running game.
int priceOf(const std::string& dish, const TruckMenu& menu, const UpgradeLevels& upgrades) {
    int price = 0;
    for (const std::string& id : menu.dish(dish)->items) {
        const auto upgrade = upgrades.find(id);
        price += ItemMaster::at(menu.item(id)->ItemCost, upgrade == upgrades.end() ? 0 : upgrade->second);
    }
    return price;
}

/// Returns what these customers want, in the kind of the level's target.
int ordersOf(int customers, const LevelConfig& level, const TruckMenu& menu, const UpgradeLevels& upgrades) {
    if (level.levelTarget == LevelTarget::LIKES) return customers;
    int amount = 0;
    for (int customer = 0; customer < customers; customer++)
        for (const OrderItem& item : level.orders[size_t(customer) % level.orders.size()].orderItems)
            amount += level.levelTarget == LevelTarget::DISHES ? 1 : priceOf(item.code(), menu, upgrades);
    return amount;
}

/// Estimates what a won level brings, with tips, gifts and doubled rewards. It depends on the orders only, so that the
/// tuning of a level doesn't change the kitchens in which the later ones are played.
float payOf(const LevelConfig& level, const TruckMenu& menu, const UpgradeLevels& owned) {
    constexpr int CoinsForOne = 10;  // a dish or like, in levels that have those as their target
    const int amount = ordersOf(int(level.orders.size()), level, menu, owned);
    return float(level.levelTarget == LevelTarget::COINS ? amount : CoinsForOne * amount);
}

}  // namespace

int offerOf(const LevelConfig& level, const TruckMenu& menu, const UpgradeLevels& upgrades) {
    return ordersOf(customersOf(level), level, menu, upgrades);
}

void equip(const TruckMenu& menu, std::span<Round> rounds) {
    UpgradeLevels owned;
    float coins = purseAt(rounds.front().level.TruckNo);
    int level = 0;
    bool isOnTheRoad = true;
    for (Round& round : rounds) {
        if (round.level.GlobleLevel != level) {
            level = round.level.GlobleLevel;
            isOnTheRoad = true;
            if (round.level.TruckNo) buyUpgrades(menu, level, owned, coins);
        }
        if (round.level.TruckNo) round.owned = owned;
        round.offer = offerOf(round.level, menu);
        round.isOnTheRoad = isOnTheRoad;
        if (isOnTheRoad) coins += payOf(round.level, menu, owned);
        isOnTheRoad &= !round.level.Key;
    }
}
