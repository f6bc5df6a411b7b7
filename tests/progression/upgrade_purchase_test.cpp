/*
 * Checks the price of an upgrade, the conditions for its sale and what a purchase changes. The
 * fixture's `fryer` is made by hand, so prices do not depend on the level data. `own` sets both
 * balances outright, `buyUpgrade` answers with a result, and a listener counts the purchases that
 * were announced.
 */
#include "progression/upgrades/upgrade_purchase.h"

#include "core/progress/game_data_save.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "leveldata/start.h"
#include "support/game_test.h"

using namespace vantorel;

namespace {

struct UpgradePurchaseTest : GameTest {
    UpgradePurchaseTest() {
        MyDB::installWhenFresh();
        startLevelData();
        // The costs are indexed by the level to reach: 1000 for the first, 400 for the second,
        // after which there is nothing more to buy.
        fryer.TruckNo = 1, fryer.ItemID = "DonutFryer", fryer.UpgradeCost = {0, 1000, 400};
        state<UpgradeBought>().listen([this](const ItemMaster&, const UpgradePrice&) { signals++; });
    }
    void own(int coins, int diamonds) {
        MyDB::SETDATA(DBKeys::GameTotalCoins, coins);
        MyDB::SETDATA(DBKeys::GameTotalDiamonds, diamonds);
    }
    ItemMaster fryer;
    int signals = 0;
};

}  // namespace

TEST_F(UpgradePurchaseTest, DiamondsPayForMissingCoins) {
    struct Case {
        // A diamond stands for 20 coins, rounded down but at least one: 1 missing coin costs 1, 30
        // cost 1 (1.5), 45 cost 2 (2.25) and 1000 cost 50.
        int owned, coins, diamonds;
    } cases[] = {{1000, 1000, 0}, {5000, 1000, 0}, {999, 999, 1}, {970, 970, 1}, {955, 955, 2}, {0, 0, 50}};
    for (const auto& [owned, coins, diamonds] : cases) {
        own(owned, 0);
        const UpgradePrice price = priceOfUpgrade(fryer);
        EXPECT_EQ(price.coins, coins) << owned;
        EXPECT_EQ(price.diamonds, diamonds) << owned;
    }
}

TEST_F(UpgradePurchaseTest, WhatWasBoughtStaysUnlocked) {
    fryer.MinimumLevelRequiredForUpgrade = 9;  // it was 4 when the player bought it
    own(5000, 0);
    EXPECT_EQ(buyUpgrade(fryer), UpgradeResult::NotForSale);
    // One saved upgrade is enough to lift the level requirement, so the next step can be bought.
    state<GameDataSave>().SaveItemUpgrade(fryer.TruckNo, fryer.ItemID);
    EXPECT_EQ(buyUpgrade(fryer), UpgradeResult::Bought);
}

TEST_F(UpgradePurchaseTest, PaysWhatItSaysAndEndsAtTheLastLevel) {
    // 45 coins are missing, which takes 2 diamonds. With one, the purchase is refused before the
    // coins are touched.
    own(955, 1);
    EXPECT_EQ(buyUpgrade(fryer), UpgradeResult::NotEnoughDiamonds);
    EXPECT_EQ(MyDB::GetRewardData(RewardType::Coin), 955);

    own(955, 3);
    EXPECT_EQ(buyUpgrade(fryer), UpgradeResult::Bought);
    EXPECT_EQ(MyDB::GetRewardData(RewardType::Coin), 0);
    EXPECT_EQ(MyDB::GetRewardData(RewardType::Diamond), 1);
    EXPECT_EQ(upgradeLevel(fryer), 1);

    own(400, 0);
    EXPECT_EQ(buyUpgrade(fryer), UpgradeResult::Bought);
    EXPECT_TRUE(isFullyUpgraded(fryer));
    own(9000, 0);
    EXPECT_EQ(buyUpgrade(fryer), UpgradeResult::NotForSale);
    EXPECT_EQ(MyDB::GetRewardData(RewardType::Coin), 9000);
    // The refused attempts sent no signal.
    EXPECT_EQ(signals, 2);

    fryer.ItemID = "BatCookie", fryer.MinimumLevelRequiredForUpgrade = 8;
    EXPECT_EQ(buyUpgrade(fryer), UpgradeResult::NotForSale);  // not reached
}
