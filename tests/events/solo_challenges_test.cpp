// Tests the rules of the booster rush, the food rush and the weekly hunt without a screen.
#include "core/session/always_alive_script.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engine/scene/world.h"
#include "events/solo/booster_rush/booster_rush_event.h"
#include "events/solo/booster_rush/booster_rush_event_static_data.h"
#include "events/solo/food_rush/food_rush_event.h"
#include "events/solo/weekly_hunt/weekly_hunt_event.h"
#include "leveldata/sheets/ab_testing_events_manager.h"
#include "levelplay/driver/level_events.h"
#include "support/game_test.h"

using namespace vantorel;

namespace {

using Rush = BoosterRushEventStaticData;
using enum SelectBoosterKey;

// Level 100 unlocks the three events. The calendar is loaded here, but a test has to set its date
// with itIs() before it asks for an event.
struct SoloChallenges : GameTest {
    SoloChallenges() {
        MyDB::installWhenFresh();
        world().scene().add("Player").add<AlwaysAliveScript>();
        SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 100);
        state<GameCalendar>().load("calendar");
    }
    void itIs(const char* date) {
        game.clock.utc = *Date::parse(date);
        // Brings the calendar up to the new date but starts or settles no event, so tests can look
        // at the state between a change of date and the event's own call.
        state<GameCalendar>().update();
    }
    static void supply(const char* sheet, const char* rows) {
        state<ABTestingEventsManager>().supply(sheet, Data::fromJson(rows));
    }
    static int coins() { return MyDB::GetRewardData(RewardType::Coin); }
};

}  // namespace

// ---- the booster rush

TEST_F(SoloChallenges, AStreakLendsBoosters) {
    itIs("2026-12-30");  // a Wednesday
    // The targets are 10, 25 and 45 wins, and each one adds a booster to those before it. The rows
    // sit on both sides of a target, such as 9 and 10, to show that reaching it is enough. Only
    // the last target lengthens the run time.
    struct Case {
        int streak;
        bool noBurn, instaCook, autoServe;
        int seconds;
    } cases[] = {{0, false, false, false, 10}, {9, false, false, false, 10}, {10, true, false, false, 10},
                 {24, true, false, false, 10}, {25, true, true, false, 10},  {45, true, true, true, 12}};
    for (const Case& c : cases) {
        SPrefs::SetInt("BoosterRushCurrentCounter", c.streak);
        EXPECT_EQ(Rush::CanApplyBooster(NoBurnBoosterStorage), c.noBurn) << c.streak;
        EXPECT_EQ(Rush::CanApplyBooster(InstaCookBoosterStorage), c.instaCook) << c.streak;
        EXPECT_EQ(Rush::CanApplyBooster(AutoServeBoosterStorage), c.autoServe) << c.streak;
        EXPECT_FALSE(Rush::CanApplyBooster(TwoXBoosterStorage)) << c.streak;
        EXPECT_EQ(Rush::BoostersRunTime(), c.seconds) << c.streak;
    }
    Rush::IncreaseCounter();
    EXPECT_EQ(Rush::CurrentCounter(), 45) << "it ends at the last target";

    // The first two targets would become 5 and 50 while the third stays 45. They must rise, so the
    // sheet is refused as a whole and even the 5 isn't taken.
    supply("BoosterRush", R"([{"Target":5,"BoostersRunTime":7,"rewardType":"NoBurn"},
                              {"Target":50,"BoostersRunTime":8,"rewardType":"InstaCook"}])");
    EXPECT_EQ(Rush::targetValues(), (std::vector{10, 25, 45})) << "50 is above the third target";
    supply("BoosterRush", R"([{"Target":5,"BoostersRunTime":7,"rewardType":"NoBurn"}])");
    EXPECT_EQ(Rush::targetValues(), (std::vector{5, 25, 45}));
    // The streak is still 45, at the third target, for which the sheet has no row. Missing targets
    // keep their built-in values, but the run time comes from the last row given.
    EXPECT_EQ(Rush::BoostersRunTime(), 7) << "the last row stands for the missing ones";
}

TEST_F(SoloChallenges, OnlyALevelThatIsNotWonBreaksTheStreak) {
    itIs("2026-12-30");
    SPrefs::SetInt("BoosterRushCurrentCounter", 12);
    // The status stays set while a level is played and is cleared by a win. InitializeEvent()
    // takes a status that is still set as a level that was lost.
    Rush::SetGameplayStatus(true);
    Rush::SetGameplayStatus(false);  // won
    BoosterRushEvent::InitializeEvent();
    EXPECT_EQ(Rush::CurrentCounter(), 12);

    Rush::SetGameplayStatus(true);
    itIs("2026-12-31");  // the event has ended during the level
    Rush::SetGameplayStatus(false);
    EXPECT_FALSE(Rush::CanApplyBooster(NoBurnBoosterStorage));
    // This level begins outside the event, so it neither adds to the streak nor breaks it, even
    // though its status is still set.
    Rush::SetGameplayStatus(true);
    Rush::IncreaseCounter();
    BoosterRushEvent::InitializeEvent();
    EXPECT_EQ(Rush::CurrentCounter(), 12);

    itIs("2027-01-06");
    EXPECT_TRUE(Rush::CanApplyBooster(NoBurnBoosterStorage)) << "the streak outlasts the window";
    // The same steps inside the window do break the streak, and the status is cleared so that one
    // loss isn't counted again.
    Rush::SetGameplayStatus(true);
    BoosterRushEvent::InitializeEvent();
    EXPECT_EQ(Rush::CurrentCounter(), 0);
    EXPECT_FALSE(Rush::IsGamplayRunning());

    SPrefs::SetInt("BoosterRushCurrentCounter", 12);
    // This level begins while the event runs and is lost a day later. The loss must still count
    // when the next window opens.
    Rush::SetGameplayStatus(true);
    itIs("2027-01-07");
    BoosterRushEvent::InitializeEvent();  // lost after the end of the event
    itIs("2027-01-13");
    BoosterRushEvent::InitializeEvent();
    EXPECT_EQ(Rush::CurrentCounter(), 0);
}

// ---- the food rush

TEST_F(SoloChallenges, EachWindowHasOneFoodRush) {
    FoodRushEvent rush;
    itIs("2026-12-30 10:00");
    rush.StartThisEvent();
    EXPECT_FALSE(rush.GetFoodRushDatas());

    // A run lasts three hours from its start, so this one goes on to 02:00 of the next day, past
    // the end of its window.
    itIs("2026-12-31 23:00");
    EXPECT_FALSE(rush.IsEventIsRunning()) << "reading the record starts no run";
    rush.StartThisEvent();
    EXPECT_TRUE(rush.isRunning());
    rush.GameCompleted(60);
    itIs("2027-01-01 01:59:59");
    EXPECT_TRUE(rush.isGoingOn()) << "it outlasts the window";
    rush.GameCompleted(5);
    itIs("2027-01-01 02:00");
    EXPECT_FALSE(rush.isGoingOn());
    // The run ended at 02:00 sharp, so these customers don't count and 60 + 5 = 65 remain.
    rush.GameCompleted(500);
    EXPECT_EQ(rush.GetFoodRushDatas()->TotalCustomerServed, 65);

    itIs("2027-01-07 09:00");
    EXPECT_TRUE(rush.isShown()) << "a chest waits";
    rush.StartThisEvent();
    EXPECT_FALSE(rush.IsEventIsRunning()) << "the chest comes first";
    const int before = coins();
    rush.GiveRemainingRewards();
    EXPECT_FALSE(rush.GiveRemainingRewards());
    // 65 customers reach only the first chest, which holds 150 coins.
    EXPECT_EQ(coins() - before, 150);
    rush.StartThisEvent();
    EXPECT_EQ(rush.GetFoodRushDatas()->TotalCustomerServed, 0);
    // The second run began at 09:00 and is just over. Starting again on the same day must not give
    // a third.
    itIs("2027-01-07 12:00");
    rush.StartThisEvent();
    EXPECT_FALSE(rush.isShown()) << "the window has had its run";

    // Leaves a record whose start lies far ahead once the clock is right again. Such a record must
    // not be shown, nor block the next window's run.
    itIs("2027-12-23 10:00");  // the clock is ahead
    rush.StartThisEvent();
    EXPECT_TRUE(rush.IsEventIsRunning());
    itIs("2027-01-13 10:00");
    EXPECT_FALSE(rush.isShown());
    itIs("2027-01-14 10:00");
    rush.StartThisEvent();
    EXPECT_EQ(rush.timeLeft(), "03h 00m");
}

TEST_F(SoloChallenges, ABrokenFoodRushRecordCountsAsNone) {
    FoodRushEvent rush;
    itIs("2026-12-31 10:00");
    // Besides text that can't be read, one record has no start time and another has a single chest
    // flag instead of three. Neither may pay for its 900 customers.
    for (const char* text :
         {"", "nonsense", "[]", R"({"TotalCustomerServed":900})",
          R"({"StartTime":639000000000000000,"TotalCustomerServed":900,"ChestCollected":[false]})"}) {
        SPrefs::SetString("FoodRushData", text);
        EXPECT_FALSE(rush.GetFoodRushDatas()) << text;
        EXPECT_FALSE(rush.hasPrize()) << text;
        // A new run must replace the broken record instead of being held back by its prize.
        rush.StartThisEvent();
        EXPECT_TRUE(rush.IsEventIsRunning()) << text;
    }
    expectedErrors = game.errors();
}

TEST_F(SoloChallenges, FoodRushChestsPayOnceEach) {
    FoodRushEvent rush;
    itIs("2026-12-31 10:00");
    rush.StartThisEvent();
    // Enough for the first two chests, worth 150 and 400 coins, but not for the third.
    rush.GameCompleted(320);
    const int before = coins();
    rush.GiveRewardForSpecificChest(2);
    EXPECT_EQ(coins(), before) << "it isn't reached";
    rush.GiveRewardForSpecificChest(1);
    rush.GiveRewardForSpecificChest(1);
    EXPECT_EQ(coins() - before, 400);
    // Compares the stored text itself, so the order of the fields and of the chest flags is fixed
    // too.
    EXPECT_NE(SPrefs::GetString("FoodRushData").find(R"("ChestCollected":[false,true,false],"CurrentCounter":0)"),
              std::string::npos);
    rush.GiveRemainingRewards();
    // Only the first chest is left to pay: 400 + 150 = 550.
    EXPECT_EQ(coins() - before, 550);
    EXPECT_FALSE(rush.hasPrize());
}

// ---- the weekly hunt

TEST_F(SoloChallenges, EachDayHasItsHunt) {
    startWeeklyHunt();
    WeeklyHuntEvent hunt;
    const auto serve = [] { levelEvents().raise({.kind = LevelEvent::DishServed}); };
    itIs("2026-12-29 10:00");  // a Tuesday
    // Served before the hunt has started, so it must not count: the progress below is 60, not 61.
    serve();
    hunt.StartThisEvent();
    EXPECT_TRUE(hunt.IsFirstTimeAutoOpen);
    ASSERT_EQ(hunt.activeHunt()->HuntType, ChestHuntType::DishHunt);
    // Coins are no progress in a hunt for dishes.
    levelEvents().raise({.kind = LevelEvent::Coins, .amount = 70});
    for (int i = 0; i < 60; i++) serve();
    EXPECT_EQ(hunt.progress(), 60);
    // Each chest takes a third of the rim. One whole chest and a tenth of the way to the next give
    // (1 + 0.1) / 3.
    EXPECT_NEAR(hunt.rim(), 1.1 / 3, 1e-4) << "a tenth of the way from the first chest to the second";

    hunt.StartThisEvent();
    EXPECT_EQ(hunt.progress(), 60);
    const int before = coins();
    EXPECT_TRUE(hunt.GiveGiftOfSelectedBox(0));
    EXPECT_FALSE(hunt.GiveGiftOfSelectedBox(0));
    EXPECT_FALSE(hunt.GiveGiftOfSelectedBox(1));
    EXPECT_EQ(coins() - before, 100);

    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 5);  // locked, for example by an older save
    hunt.StartThisEvent();
    // Locking the event only takes the active hunt away. The day's progress and collected gifts
    // stay stored, and come back below.
    EXPECT_EQ(SPrefs::GetInt("ActiveHuntID"), -1);
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 100);
    hunt.StartThisEvent();
    EXPECT_EQ(hunt.progress(), 60) << "the day's hunt returns";
    EXPECT_TRUE(hunt.IsGiftCollected(0));

    // December 29 and January 29 share only the day's number. The new date must bring its own hunt
    // and start from zero.
    itIs("2027-01-29 10:00");  // the same day of the next month
    hunt.StartThisEvent();
    EXPECT_EQ(hunt.activeHunt()->HuntType, ChestHuntType::InstaCookHunt);
    EXPECT_EQ(hunt.progress(), 0);
    SPrefs::SetInt("WeaklyHuntCurrentProgress", 40);
    EXPECT_TRUE(hunt.IsRewardIsAvailable());
    // Only the date changes here, so yesterday's hunt is still the active one with its 40. Its
    // chest must be refused until updateOnMap() begins the new hunt.
    itIs("2027-01-30");
    EXPECT_FALSE(hunt.IsRewardIsAvailable()) << "yesterday's chest expired before the map has begun today's hunt";
    hunt.updateOnMap();
    EXPECT_EQ(hunt.activeHunt()->HuntType, ChestHuntType::CustomerServeHunt);
}

TEST_F(SoloChallenges, TheHuntStopsAtItsLastTarget) {
    WeeklyHuntEvent hunt;
    itIs("2026-12-27");  // a Sunday: win 15 levels
    hunt.StartThisEvent();
    // Puts the progress above the last target of 15. Starting the hunt again must bring it back
    // down to that.
    SPrefs::SetInt("WeaklyHuntCurrentProgress", 40);
    hunt.StartThisEvent();
    EXPECT_EQ(hunt.progress(), 15);

    // Index 1 is the first chest. Only its reward is replaced: its target stays 3 although the row
    // says 1, and the third chest keeps its built-in reward.
    supply("WeeklyHunt_LevelCompleteHunt", R"([{"Index":1,"TargetValue":1,"RewardType":"Coin","RewardAmount":7}])");
    EXPECT_EQ(hunt.chests()[0].rewards[0].Amount, 7);
    EXPECT_EQ(hunt.chests()[0].threshold, 3) << "a sheet doesn't change the targets";
    EXPECT_EQ(hunt.chests()[2].rewards[0].rewardType, RewardType::TwoXCoin);
    // The reward type is unknown, so the sheet is refused. The amount goes back to the built-in
    // 100, not to the 7 of the sheet before.
    supply("WeeklyHunt_LevelCompleteHunt", R"([{"Index":1,"TargetValue":1,"RewardType":"Coyn","RewardAmount":7}])");
    EXPECT_EQ(hunt.chests()[0].rewards[0].Amount, 100) << "a broken sheet changes nothing";
}
