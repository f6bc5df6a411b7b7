/*
 * Checks how achievements gather progress, are claimed, announced and started again. A test sets
 * or adds amounts through AchievementStaticClass, claims steps through AchievementClaims, and then
 * looks at the balances in MyDB and at the records in SPrefs. Both classes work on the same stored
 * progress: a claim takes its target off the amount that the store reports. Initlized has to run
 * after the unlocked level is set, since it treats a player without a win differently.
 */
#include "engagement/achievements/achievement_claims.h"

#include "core/start.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engagement/achievements/achievement_keys.h"
#include "engagement/achievements/achievement_static_class.h"
#include "engine/scene/world.h"
#include "support/game_test.h"

using namespace vantorel;
using enum Achievements;

namespace {

using Store = AchievementStaticClass;

/// The steps of EarnCoins are 1500, 12000 and 200000.
struct AchievementsTest : GameTest {
    void SetUp() override {
        startCore();
        // Level 2 stands for a player who has won once. With 1 nothing would count, as the first
        // test shows.
        SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 2);
        // Both balances start at 0, so the tests can compare them directly with what the claims
        // have paid.
        for (const char* balance : {DBKeys::GameTotalCoins, DBKeys::GameTotalDiamonds}) SPrefs::SetInt(balance, 0);
        AchievementClaims::Initlized();
    }
    // Returns a copy, so it has to be called again after a claim to see the change. A kind that is
    // not listed gives an empty entry.
    static AchivementProgressData entry(Achievements kind) {
        for (const auto& each : AchievementClaims::all())
            if (each.type == kind) return each;
        return {};
    }
    static void claim(Achievements kind) { AchievementClaims::Claim(kind, world().scene()); }
    static int coins() { return MyDB::GetRewardData(RewardType::Coin); }
};

TEST_F(AchievementsTest, NothingCountsBeforeTheFirstWin) {
    Store::AddAmount(EarnCoins, 100);
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 1);
    Store::AddAmount(EarnCoins, 100);
    // Even the 100 added at level 2 reads as 0 once the level is back at 1, and Initlized leaves
    // no stored progress behind.
    EXPECT_EQ(Store::GetAmount(EarnCoins), 0);
    AchievementClaims::Initlized();
    EXPECT_FALSE(SPrefs::HasKey(AchievementKeys::ProgressDictKey));
}

TEST_F(AchievementsTest, AClaimUsesUpItsTargetAndPaysOnce) {
    Store::SetAmount(EarnCoins, 2000);
    claim(EarnCoins);
    claim(EarnCoins);
    EXPECT_EQ(coins(), 100);
    // 2000 - 1500 = 500 remain. The second claim finds 500 of 12000 and pays nothing.
    EXPECT_EQ(entry(EarnCoins).CurrentProgress, 500);
    EXPECT_EQ(entry(EarnCoins).nextStep().AchievedTargetAmount, 12000);

    Store::SetAmount(EarnCoins, 500000);  // what lies beyond the last target is lost
    claim(EarnCoins);
    // The amount stops at the last target, 200000, and the claim of the second step takes 12000 of
    // it.
    EXPECT_EQ(Store::GetAmount(EarnCoins), 188000);
}

TEST_F(AchievementsTest, AClaimIsNoProgressOfTheDay) {
    Store::SetAmount(PlayFor7Days, 2);
    const auto played = Store::GetAchievemetScoreDate(PlayFor7Days);
    // The day moves on before the claim, so a date that the claim renewed by mistake would differ
    // from the one noted above.
    game.clock.utc = game.clock.utc + Span::days(1);
    claim(PlayFor7Days);
    EXPECT_EQ(Store::GetAmount(PlayFor7Days), 0);
    EXPECT_EQ(Store::GetAchievemetScoreDate(PlayFor7Days), played);
}

TEST_F(AchievementsTest, AllReachedStepsCanBeClaimedTogether) {
    Store::SetAmount(EarnCoins, 14000);
    Store::SetAmount(SpendDiamonds, 10);
    ASSERT_TRUE(AchievementClaims::claimAll(world().scene()));
    // 14000 covers the first two coin steps, 1500 + 12000, and leaves 500. The first pays 100
    // coins and the second 3 diamonds, so the other 100 coins come from SpendDiamonds.
    EXPECT_EQ(coins(), 200);
    EXPECT_EQ(MyDB::GetRewardData(RewardType::Diamond), 3);
    EXPECT_EQ(Store::GetAmount(EarnCoins), 500);
    EXPECT_FALSE(AchievementClaims::claimAll(world().scene()));
}

TEST_F(AchievementsTest, TheListBeginsWithWhatCanBeClaimed) {
    // 39 of the 40 tips needed is nearly done, yet a step that can be claimed goes before it.
    Store::SetAmount(EarnTips, 39);
    Store::SetAmount(WinwithAutoserve, 2);
    const auto list = AchievementClaims::sorted();
    EXPECT_EQ(list[0].type, WinwithAutoserve);
    EXPECT_EQ(list[1].type, EarnTips);
    EXPECT_EQ(list[2].type, ServeCustomers);
}

TEST_F(AchievementsTest, AKindThatGainsAStepKeepsItsClaims) {
    // The stored record has one flag although the kind now has three steps. The number 12 stands
    // for EarnCoins, so renumbering the enum would hand saved claims to another kind.
    SPrefs::SetString(
        AchievementKeys::AchievementDataKey,
        R"({"StartDate":"","achivementProgressDatas":[{"type":12,"CurrentProgress":0,"Claimed":[true]}]})");
    Store::SetAmount(EarnCoins, 12000);
    claim(EarnCoins);
    EXPECT_EQ(MyDB::GetRewardData(RewardType::Diamond), 3);
    EXPECT_EQ(entry(EarnCoins).Claimed, (std::vector{true, true, false}));
}

TEST_F(AchievementsTest, TheyStartAgainWhenAllAreClaimedOrTheRecordIsBroken) {
    // The first round ends with all steps claimed, the second also with a record that breaks off
    // in the middle of its JSON.
    for (bool isBroken : {false, true}) {
        Store::AddUpgradeTruck(1, true);
        for (const auto& kind : AchievementClaims::all())
            for (const auto& step : kind.steps()) {
                // Each claim uses up its target, so the amount has to be set again for every step.
                Store::SetAmount(kind.type, step.AchievedTargetAmount);
                claim(kind.type);
            }
        EXPECT_FALSE(AchievementClaims::HasClaimAvailable());
        if (isBroken) SPrefs::SetString(AchievementKeys::AchievementDataKey, "{\"achivement");
        AchievementClaims::Initlized();
        EXPECT_EQ(entry(EarnCoins).claimedSteps(), 0);
        EXPECT_EQ(Store::GetAmount(EarnCoins), 0);
        EXPECT_FALSE(Store::IsTruckUpgarded(1));
    }
}

TEST_F(AchievementsTest, AFullyUpgradedTruckCountsOnce) {
    // Only the change from not full to full counts. Repeating it adds nothing, and a later false
    // takes nothing back.
    for (bool isFull : {false, true, true, false}) Store::AddUpgradeTruck(3, isFull);
    EXPECT_EQ(Store::GetAmount(CompleteAllUpgradesForRestaurant), 1);
}

TEST_F(AchievementsTest, AStepIsAnnouncedOnce) {
    EXPECT_FALSE(AchievementClaims::newAchievement());
    Store::SetAmount(EarnCoins, 1500);
    Store::SetAmount(EarnTips, 40);
    using Step = std::pair<std::string, int>;
    // The tips come first although the coins were set before them, so the order of reaching does
    // not decide.
    EXPECT_EQ(AchievementClaims::newAchievement(), Step("Well Tipped", 0));
    AchievementClaims::AddAchievedString("Well Tipped", 0);
    EXPECT_EQ(AchievementClaims::newAchievement(), Step("Coin Collector", 0));
    AchievementClaims::SaveAllRemaingNotification();
    EXPECT_FALSE(AchievementClaims::newAchievement());
    // Each announced step is stored as a slash, its name and its index. SaveAllRemaingNotification
    // has added the coins without announcing them.
    EXPECT_EQ(SPrefs::GetString(AchievementKeys::AlreadyAchievedStringsKey), "/Well Tipped0/Coin Collector0");
}

}  // namespace
