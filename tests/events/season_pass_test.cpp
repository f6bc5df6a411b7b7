/*
 * Plays through seasons of the passes on a clock that the tests set, and checks what stars,
 * purchases and the turn of a season do to claims and balances. The fixture begins as a player at
 * level 20 on January 5, 2027, with the January season running. Stars go through the handler,
 * which hands them to its controllers, while claims are made on a single controller. Progress and
 * balances lie in the stored preferences and MyDB, so tests write keys there to imitate another
 * device, and compare coins before and after a step. Where a test sets the clock without arrive(),
 * the next call has to notice the new season by itself.
 */
#include <filesystem>

#include "core/session/static_game_variables.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "events/framework/calendar.h"
#include "events/seasonpass/season_pass_controller_handler.h"
#include "events/seasonpass/season_pass_keys.h"
#include "leveldata/sheets/ab_testing_events_manager.h"
#include "progression/lives/heart_refill_timer.h"
#include "support/game_test.h"

using namespace vantorel;
using enum SeasonPassState;
using enum SeasonPassCoinsChestState;

namespace {

constexpr int StarsToTheEnd = 150;

struct SeasonPassTest : GameTest {
    SeasonPassTest() {
        MyDB::installWhenFresh();
        state<GameCalendar>().load("calendar");
        SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 20);
        arrive(Date::of(2027, 1, 5));
    }

    // Declared before the controllers, because their initialisers use it. All of them are fetched
    // before the constructor's body loads the calendar and arrives.
    SeasonPassControllerHandler& passes = state<SeasonPassControllerHandler>();
    SeasonPassController& main = passes.GetDefaultController();
    SeasonPassController& gems = passes.GetSeasonPassController("Gem Pass");
    SeasonPassController& duskmoor = passes.GetSeasonPassController("Duskmoor Pass");
    Object& cell = world().scene().add("Cell");

    void arrive(Date now) {
        // The clock comes first, since passes.arrive() decides by it which season runs and which
        // one has to be settled.
        game.clock.utc = now;
        passes.arrive();
    }
    void win(int levels) {
        for (int i = 0; i < levels; i++) passes.addStar();
    }
    static int coins() { return MyDB::GetRewardData(RewardType::Coin); }
    // Adds up, because one step can hold several rewards of the same type.
    static int amountOf(const std::vector<RewardDataType>& rewards, RewardType type) {
        int sum = 0;
        for (const RewardDataType& reward : rewards)
            if (reward.rewardType == type) sum += reward.Amount;
        return sum;
    }
};

}  // namespace

TEST_F(SeasonPassTest, EveryLadderRisesToItsEnd) {
    for (const SeasonPassData& pass : seasonPasses()) {
        ASSERT_EQ(pass.lastStep(), 30) << pass.seasonPassID;
        int stars = 0;
        // A target counts from the step before it, not from the start, so their sum is the number
        // of stars that reaches the last step.
        for (const SeasonPassRewardTargetData& step : pass.steps) stars += step.passRewardTarget;
        EXPECT_EQ(stars, StarsToTheEnd) << pass.seasonPassID;
        for (int step = 0; step <= pass.lastStep(); step++)
            for (SeasonPassState track : {NORMAL, PURCHASED}) {
                const size_t rewards = pass.rewards(step, track).size();
                // Steps 5, 10 and so on up to 30 need at least three rewards on both tracks. Step
                // 0 is divisible by 5 too, but is held to one like the rest.
                EXPECT_GE(rewards, step > 0 && step % 5 == 0 ? 3u : 1u) << pass.seasonPassID << " " << step;
            }
    }
}

TEST_F(SeasonPassTest, StarsLeadAlongTheSteps) {
    // The steps are reached at 0, 5, 10 and 20 stars. After that, every 20 stars fill the chest
    // once more for 100 coins. With 47 stars, 27 are past the end: one full chest gives 100 coins,
    // 7 stars are collected towards the next, and that one would bring 200.
    const SeasonPassData pass{.totalEquivalentKeysForGoldenChest = 20,
                              .totalEquivalentCoinsForGoldenChest = 100,
                              .steps = {{0}, {5}, {5}, {10}}};
    struct Case {
        int stars, step, collected, needed, coins, nextCoins;
    } cases[] = {{0, 0, 0, 5, 0, 0},     {4, 0, 4, 5, 0, 0},       {5, 1, 0, 5, 0, 0},        {7, 1, 2, 5, 0, 0},
                 {20, 3, 0, 20, 0, 100}, {47, 3, 7, 20, 100, 200}, {59, 3, 19, 20, 100, 200}, {60, 3, 0, 20, 200, 300}};
    for (const Case& c : cases) {
        const SeasonPassProgress progress(pass, c.stars);
        EXPECT_EQ(progress.reachedStep, c.step) << c.stars;
        EXPECT_EQ(progress.collected, c.collected) << c.stars;
        EXPECT_EQ(progress.needed, c.needed) << c.stars;
        EXPECT_EQ(progress.chestCoins, c.coins) << c.stars;
        EXPECT_EQ(progress.nextChestCoins, c.nextCoins) << c.stars;
    }

    SeasonPassData endless = pass;
    // With no stars set for a chest there is nothing to divide by. No chest fills, and all 47 - 20
    // = 27 stars stay collected.
    endless.totalEquivalentKeysForGoldenChest = 0;
    EXPECT_EQ(SeasonPassProgress(endless, 47).collected, 27);
}

TEST_F(SeasonPassTest, ASheetReplacesRewardsOnlyWhenAllItsRowsAreGood) {
    // Only the second row's amount varies, but the result is read from step 1, whose own row is
    // good in both sheets. So a change there shows that one bad row discards the whole sheet.
    const auto coinsAfter = [&](const std::string& amount) {
        state<ABTestingEventsManager>().supply(
            "CookPass_MainPanel",
            Data::fromJson(R"([{"Index":1,"SeasonPassState":"NORMAL","RewardType":"Coin","RewardAmount":7},
                               {"Index":2,"SeasonPassState":"NORMAL","RewardType":"Coin","RewardAmount":)" +
                           amount + "}]"));
        return amountOf(main.data.rewards(1, NORMAL), RewardType::Coin);
    };
    const int builtIn = amountOf(main.data.rewards(1, NORMAL), RewardType::Coin);
    EXPECT_EQ(coinsAfter("9"), 7);
    // The built-in amount has to come back, not the 7 of the good sheet before it.
    EXPECT_EQ(coinsAfter("-9"), builtIn);
}

TEST_F(SeasonPassTest, PaysAReachedStepOnce) {
    win(1);
    EXPECT_TRUE(main.CanClaimReward(0, NORMAL));
    EXPECT_FALSE(main.OnClaimSeasonPassReward(1, NORMAL, cell)) << "it needs two stars";
    win(1);
    EXPECT_TRUE(main.CanClaimReward(1, NORMAL));
    // The step is reached, but its second track stays closed until the pass is bought.
    EXPECT_FALSE(main.OnClaimSeasonPassReward(1, PURCHASED, cell));
    const int before = coins();
    EXPECT_TRUE(main.OnClaimSeasonPassReward(1, NORMAL, cell));
    EXPECT_FALSE(main.OnClaimSeasonPassReward(1, NORMAL, cell));
    EXPECT_EQ(coins() - before, amountOf(main.data.rewards(1, NORMAL), RewardType::Coin));

    EXPECT_EQ(gems.GetTotalCollectedKeys(), 2);
    EXPECT_FALSE(gems.CanClaimReward(1, NORMAL)) << "its free track comes with the purchase";
    // The two stars were collected before the purchase and count all the same.
    passes.grant(gems);
    EXPECT_TRUE(gems.CanClaimReward(1, NORMAL));
}

// Another device has begun the season without knowing what this one had reached.
TEST_F(SeasonPassTest, PaysForTheSeasonBeforeThatAnotherDeviceHasEnded) {
    const std::string before = std::string(SeasonPassKeys::CookPass) + SeasonPassKeys::SeasonBefore;
    // Bought in January, so the purchase belongs to the season that the record below names.
    passes.grant(main);
    arrive(Date::of(2027, 2, 1));
    // A season's ID holds its end, so this is January's. The two keys look as if the other device
    // had moved January aside with a full ladder.
    SPrefs::SetString(SeasonPassKeys::seasonPassActiveID + before, "ZQSP#02/01/2027 00:00:00#");
    SPrefs::SetInt(SeasonPassKeys::seasonPassCollectedKeyCount + before, StarsToTheEnd);
    // Drops what the arrival on February 1 has reported, so that the count below covers the late
    // payment alone.
    passes.summaries.clear();
    const int coinsBefore = coins();
    arrive(Date::of(2027, 2, 2));
    EXPECT_EQ(passes.summaries.size(), 1u);
    const int paid = coins() - coinsBefore;
    // The chest alone brings 1000 coins at the end of the ladder, so more than that means the
    // steps were paid as well.
    EXPECT_GT(paid, 1000);
    arrive(Date::of(2027, 2, 3));
    EXPECT_EQ(coins(), coinsBefore + paid);
    EXPECT_EQ(main.GetTotalCollectedKeys(), 0);
}

TEST_F(SeasonPassTest, OnlyABoughtPassPaysAfterItsSeason) {
    // January's season ends as February 1 begins, and its rewards can be had through February 7.
    // The second and third cases lie one minute apart on either side of that limit.
    struct Case {
        const char* what;
        bool isBought;
        Date return_;
        bool pays;
    } cases[] = {{"bought, on the third day", true, Date::of(2027, 2, 3), true},
                 {"bought, on the last claim day", true, Date::of(2027, 2, 7, 23, 59), true},
                 {"bought, a day too late", true, Date::of(2027, 2, 8), false},
                 {"not bought", false, Date::of(2027, 2, 3), false}};
    for (const Case& c : cases) {
        passes.summaries.clear();
        // Makes the device forget the season, the purchase and the settled periods of the case
        // before. Otherwise January couldn't be played and paid again.
        for (const char* key :
             {SeasonPassKeys::seasonPassActiveID, SeasonPassKeys::seasonPassPurchaseIDs, "PastPeriods_"})
            SPrefs::DeleteKey(std::string(key) + SeasonPassKeys::CookPass);
        arrive(Date::of(2027, 1, 20));
        win(StarsToTheEnd + 25);
        if (c.isBought) passes.grant(main);
        // Read after the purchase, so what grant() itself pays isn't counted.
        const int before = coins();
        arrive(c.return_);
        int expected = 0;
        for (int step = 0; step <= 30; step++) {
            expected += amountOf(main.data.rewards(step, NORMAL), RewardType::Coin);
            // The bought track's step 0 isn't part of what the arrival pays.
            if (step > 0) expected += amountOf(main.data.rewards(step, PURCHASED), RewardType::Coin);
        }
        // The chest holds 1000 coins at the end of the ladder. The 25 stars beyond it fill it
        // twice more for 200 each, and the rest of them bring nothing.
        expected += 1000 + 2 * 200;  // the chest
        EXPECT_EQ(coins() - before, c.pays ? expected : 0) << c.what;
        EXPECT_EQ(passes.summaries.size(), c.pays ? 1u : 0u) << c.what;

        EXPECT_EQ(main.GetTotalCollectedKeys(), 0) << c.what;
        EXPECT_FALSE(main.IsSeasonPassPurchased()) << c.what;
        // Still compared with the balance before the first return, so a second payment would show
        // as a larger sum.
        arrive(c.return_ + Span::hours(1));
        EXPECT_EQ(coins() - before, c.pays ? expected : 0) << c.what << ", at the second arrival";
    }
}

TEST_F(SeasonPassTest, AWrongClockDoesntDeleteTheSeason) {
    win(5);
    // This is before the season began. The season is kept, and the star won under the wrong date
    // still counts for it: 5 + 1 = 6.
    arrive(Date::of(2026, 12, 20));
    win(1);
    arrive(Date::of(2027, 1, 6));
    EXPECT_EQ(main.GetTotalCollectedKeys(), 6);

    // A clock that was set forward begins the next season, but the right one is still bought.
    passes.grant(main);
    arrive(Date::of(2027, 5, 1));
    EXPECT_FALSE(main.IsSeasonPassPurchased());
    // The purchase is found again by the season, although May's season has been active in between.
    arrive(Date::of(2027, 1, 7));
    EXPECT_TRUE(main.IsSeasonPassPurchased());
    EXPECT_EQ(SPrefs::GetString("seasonPassActiveIDZQSPSeasonBefore"), main.SeasonPassID())
        << "Devices would take a later one for the current season.";
}

TEST_F(SeasonPassTest, TheNextPlayerOfTheDeviceGetsNoSeasonThatHasntBegun) {
    const std::string present = main.SeasonPassID();
    main.changePlayer();
    EXPECT_EQ(main.SeasonPassID(), present);
    arrive(Date::of(2027, 3, 14));
    // Sets only the clock, so March's season is still the active one when the player changes. As
    // it hasn't begun by this date, the new player gets none, whereas the running season above was
    // kept.
    game.clock.utc = Date::of(2027, 1, 6);
    main.changePlayer();
    EXPECT_EQ(main.SeasonPassID(), "");
}

TEST_F(SeasonPassTest, SeasonsAreNamedByTheirEnd) {
    EXPECT_EQ(main.SeasonPassID(), "ZQSP#02/01/2027 00:00:00#");
    win(3);
    // The last second still belongs to January, so this star makes four.
    game.clock.utc = Date::of(2027, 1, 31, 23, 59, 59);
    win(1);
    EXPECT_EQ(main.GetTotalCollectedKeys(), 4);
    game.clock.utc = Date::of(2027, 2, 1);  // a level that was won over midnight
    // There was no arrival, so adding the star has to turn the season first. It is then the only
    // star of February instead of January's fifth.
    win(1);
    EXPECT_EQ(main.SeasonPassID(), "ZQSP#03/01/2027 00:00:00#");
    EXPECT_EQ(main.GetTotalCollectedKeys(), 1);
}

TEST_F(SeasonPassTest, TheChestOpensWithThePurchaseAndPaysOnce) {
    // One star short of the end the chest is closed. The last star makes it active, but only the
    // purchase makes it ready to be claimed.
    win(StarsToTheEnd - 1);
    EXPECT_EQ(main.chestState(), NOT_ACTIVE);
    win(1);
    EXPECT_EQ(main.chestState(), ACTIVE);
    passes.grant(main);
    EXPECT_EQ(main.chestState(), READY_TO_CLAIM_REWARDS);
    // The 12 stars past the end fill the chest once more: 1000 + 200 = 1200. The stars left over
    // add nothing.
    win(12);
    EXPECT_EQ(amountOf(main.chestRewards(), RewardType::Coin), 1200);
    EXPECT_TRUE(main.collectAllRewards());
    EXPECT_EQ(main.chestState(), REWARDS_CLAIMED);
    // Further stars must not make a claimed chest ready again.
    win(10);
    EXPECT_FALSE(main.collectAllRewards());
}

TEST_F(SeasonPassTest, ABoughtPassRaisesTheLimitOfLives) {
    passes.grant(gems);
    EXPECT_EQ(HeartRefillTimer::maxLifeCanHold(), 5);
    passes.grant(main);
    // Reads the lives themselves, not the limit: the purchase also fills them up to 8.
    EXPECT_EQ(HeartRefillTimer::GetLife(), 8);
    passes.grant(duskmoor);
    EXPECT_EQ(HeartRefillTimer::maxLifeCanHold(), 8) << "another pass doesn't lower it";

    state<HeartRefillTimer>().SetMaxLife(5, false);  // as at the next start of the game
    // Finds the limit again from the bought passes, as the timer has just been put back to 5.
    passes.applyLifeLimit();
    EXPECT_EQ(HeartRefillTimer::maxLifeCanHold(), 8);

    game.clock.utc = Date::of(2027, 2, 1);
    passes.OnSeasonPassEnded();
    EXPECT_EQ(HeartRefillTimer::maxLifeCanHold(), 5);
}

TEST_F(SeasonPassTest, APurchaseThatIsDeliveredLateCountsForTheNewSeason) {
    // The clock has moved on without an arrival, so grant() must enter February's season before it
    // marks the pass. Otherwise the purchase would go to a season that is over.
    game.clock.utc = Date::of(2027, 2, 1, 0, 0, 5);
    passes.grant(main);
    EXPECT_EQ(main.SeasonPassID(), "ZQSP#03/01/2027 00:00:00#");
    EXPECT_TRUE(main.IsSeasonPassPurchased());

    // Level 5 is too low for a season to begin. In March the old one is over and no new one
    // starts, so grant() has nothing to attach the purchase to.
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 5);
    game.clock.utc = Date::of(2027, 3, 1);
    EXPECT_THROW(passes.grant(main), std::runtime_error) << "no season runs, so the store has to deliver it again";
}

TEST_F(SeasonPassTest, CountsStarsFromAnotherDeviceOnce) {
    win(3);
    // Stands for four levels won elsewhere that the passes haven't counted yet. The first arrival
    // makes 3 + 4 = 7, and the other two must add nothing, or it would be 15.
    SPrefs::SetInt(SeasonPassKeys::seasonPasseslevelPlayCount, 4);
    for (int arrival = 0; arrival < 3; arrival++) arrive(Date::of(2027, 1, 6));
    for (const auto& pass : passes.GetAllController()) EXPECT_EQ(pass->GetTotalCollectedKeys(), 7);
}

TEST_F(SeasonPassTest, StampsTheCompletionOnce) {
    const std::string key = std::string(SeasonPassKeys::seasonPassCompleteTime) + SeasonPassKeys::CookPass;
    win(StarsToTheEnd);
    const std::string stamp = SPrefs::GetString(key);
    EXPECT_EQ(stamp, "01/05/2027 00:00:00");
    arrive(Date::of(2027, 1, 9));
    // Stars beyond the end must not move the stamp to January 9. Only the next season clears it.
    win(1);
    EXPECT_EQ(SPrefs::GetString(key), stamp);
    arrive(Date::of(2027, 2, 1));
    EXPECT_EQ(SPrefs::GetString(key), "");
}

TEST_F(SeasonPassTest, TheChangeablePassTakesItsNextLookAtASeasonsSecondArrival) {
    // Holds addresses, so the comparison asks for the very entries of data.looks and not for equal
    // copies.
    std::vector<const SeasonPassLook*> looks;
    for (int month = 2; month <= 5; month++)
        for (int day : {1, 2}) {
            arrive(Date::of(2027, month, day));
            passes.InitializeAllController();  // as when the player opens a pass
            looks.push_back(&duskmoor.look());
        }
    const auto& own = duskmoor.data.looks;
    // The first arrival in February still shows look 0 and the second takes look 1. March does the
    // same from 1 to 2, and from then on look 2 stays.
    EXPECT_EQ(looks, (std::vector{&own[0], &own[1], &own[1], &own[2], &own[2], &own[2], &own[2], &own[2]}));
}

TEST_F(SeasonPassTest, StartsAtItsLevel) {
    // The fixture has already begun the season at level 20. Both the stored ID and the session's
    // state are cleared, so that the arrival has to decide again at level 16.
    SPrefs::DeleteKey(std::string(SeasonPassKeys::seasonPassActiveID) + SeasonPassKeys::CookPass);
    state<StaticGameVariables>().IsSeasonPassOnGoing.clear();
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 16);
    arrive(Date::of(2027, 1, 6));
    win(1);
    EXPECT_EQ(main.SeasonPassID(), "");
    EXPECT_EQ(main.GetTotalCollectedKeys(), 0);
}
