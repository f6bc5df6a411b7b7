// Lets the cook play a level, and compares what the tasks and the achievements have counted with what happened.
#include <map>
#include <string>

#include "core/session/always_alive_script.h"
#include "core/start.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "core/time/game_time_record.h"
#include "engagement/achievements/achievement_static_class.h"
#include "engagement/achievements/start_achievements.h"
#include "engagement/tasks/daily_task_keys.h"
#include "engagement/tasks/start_tasks.h"
#include "engine/scene/world.h"
#include "leveldata/start.h"
#include "leveldata/truck_menu.h"
#include "levelplay/driver/level_events.h"
#include "levelplay/serving/combo_handler.h"
#include "playtest/shift.h"
#include "progression/ending/level_won.h"
#include "progression/upgrades/upgrade_purchase.h"
#include "support/game_test.h"

using namespace vantorel;
using enum Achievements;
using Store = AchievementStaticClass;
using Tasks = DailyTaskKeys;

namespace {

// Keeps its own tally of the level events beside the game's counters, so the two can be compared
// after a played level.
struct CountingTest : GameTest {
    std::map<LevelEvent::Kind, int> happened;
    // How often each length of combo was reached, by length.
    std::map<int, int> combos;
    int comboCoins = 0;

    void SetUp() override {
        startCore();
        startLevelData();
        countForAchievements();
        countForDailyTasks();
        world().kept().add("PlayState").add<AlwaysAliveScript>();
        SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 8);
        SPrefs::SetInt(DBKeys::GameTotalCoins, 5000);
        // Added after countForDailyTasks has started, because the reset inside has to follow the
        // drawing of the day's tasks.
        levelEvents().listen([this](const LevelEvent& event) {
            happened[event.kind]++;
            comboCoins += event.coins;
            if (event.kind == LevelEvent::Combo) combos[event.amount]++;
            // The day's tasks are drawn when a level starts on a new day, so replace them after that.
            if (event.kind != LevelEvent::Started) return;
            // All ten counters get a stored zero, so the results do not depend on which tasks the
            // day has drawn.
            for (const char* key : AllCounters) SPrefs::SetInt(key, 0);
            // There is no ComboHandler when a test raises Started by hand without a level, hence
            // the check.
            if (ComboHandler::instance) ComboHandler::instance->giveComboPrize(4);  // the cook is too slow for one
        });
    }
    /// Counts the played level as won, without the popups of a win.
    static void win() {
        const GameController& level = *GameController::instance;
        // Runs the stretch of the win between the two places named, and nothing outside it.
        state<LevelWon>().run(LevelWonPlace::VaruFortune, LevelWonPlace::Achievements,
                              WonLevel{1, 7, 2, false, level.AchievedTargetValueF(), 1, false, false, false, level});
    }
    /// Level 7-2 has likes as its target.
    static void play() {
        const CookSkill good{.4f, 0};
        // A failed ASSERT leaves only this helper, so win() is skipped but the calling test goes
        // on.
        ASSERT_TRUE(workShift(7, 2, &good, {}).won);
        win();
    }
    static constexpr const char* AllCounters[] = {Tasks::DailyTaskKeyAnyBooster,     Tasks::DailyTaskKeyCoin,
                                                  Tasks::DailyTaskKeyDish,           Tasks::DailyTaskKeyCandyBooster,
                                                  Tasks::DailyTaskKeyTwoXCoin,       Tasks::DailyTaskKeyComboCoins,
                                                  Tasks::DailyTaskKeyTips,           Tasks::DailyTaskKeyKeysCollect,
                                                  Tasks::DailyTaskKeyKitchenUpgrade, Tasks::DailyTaskKeyCustomerServe};
};

TEST_F(CountingTest, AWonLevelCountsWhatHappenedInItOnce) {
    play();
    const GameController& level = *GameController::instance;
    // Customers and tips come from the events, while dishes, coins and likes come from the level's
    // own totals.
    const int customers = happened[LevelEvent::CustomerServed], tips = happened[LevelEvent::Tip];
    const int dishes = level.GetDishServerd(), coins = level.AchievedTargetValueF();
    const int likes = level.GetTotalLikeAchieved();
    // Without this check, a level in which nothing happened would pass, as zeros would be compared
    // with zeros.
    EXPECT_TRUE(customers > 0 && tips > 0 && dishes > 0 && coins > 0 && comboCoins > 0 && likes > 0)
        << customers << " " << tips << " " << dishes << " " << coins << " " << comboCoins << " " << likes;
    // The comparisons for burning and throwing turn into 1 or 0: the win counts for those streaks
    // only if the cook has burnt or thrown away nothing.
    for (const auto& [kind, amount] :
         std::map<Achievements, int>{{ServeCustomers, customers},
                                     {ServeDishes, dishes},
                                     {WithoutFailedLevel, 1},
                                     {Make3Combos, combos[3]},
                                     {Make4Combos, combos[4]},
                                     {CollectLikes, likes},
                                     {EarnTips, tips},
                                     {EarnCoins, coins},
                                     {PlayFor7Days, 1},
                                     {WinLevelsInaDay, 1},
                                     {WinLevelsInRowWithoutburningAnything, happened[LevelEvent::Burn] == 0},
                                     {WinLevelsInRowWithoutputtingDishInDustbin, happened[LevelEvent::Throw] == 0}})
        EXPECT_EQ(Store::GetAmount(kind), amount) << nameOf(kind);
    for (const auto& [key, amount] : std::map<std::string, int>{{Tasks::DailyTaskKeyCustomerServe, customers},
                                                                {Tasks::DailyTaskKeyTips, tips},
                                                                {Tasks::DailyTaskKeyComboCoins, comboCoins},
                                                                {Tasks::DailyTaskKeyDish, dishes},
                                                                {Tasks::DailyTaskKeyCoin, coins},
                                                                {Tasks::DailyTaskKeyKeysCollect, 1}})
        EXPECT_EQ(SPrefs::GetInt(key), amount) << key;
}

TEST_F(CountingTest, StreaksOfDaysFollowTheDate) {
    play();
    struct Case {
        int hoursLater, days, winsToday;
    };
    // Starts from the win in play(). An hour later is the same day, so only the wins grow; 24
    // hours later the streak of days grows and the wins begin again at 1. After 48 hours a day was
    // missed and both are 1. The jump of 31 days can land on the same day of the month, so whole
    // dates have to be compared.
    for (const auto& [hoursLater, days, winsToday] :
         {Case{1, 1, 2}, {24, 2, 1}, {1, 2, 2}, {24, 3, 1}, {48, 1, 1}, {24 * 31, 1, 1}}) {
        game.clock.utc = game.clock.utc + Span::hours(hoursLater);
        win();
        EXPECT_EQ(Store::GetAmount(PlayFor7Days), days) << game.clock.utc.text();
        EXPECT_EQ(Store::GetAmount(WinLevelsInaDay), winsToday) << game.clock.utc.text();
    }
}

TEST_F(CountingTest, ALostLevelEndsTheStreakAndAnExtraShiftDoesNot) {
    Store::SetAmount(WithoutFailedLevel, 4);
    AlwaysAliveScript& session = *AlwaysAliveScript::instance;
    // The start of an extra shift leaves the streak of 4 alone.
    session.IsExtraShiftLevel = true;
    levelEvents().raise({.kind = LevelEvent::Started});
    EXPECT_EQ(Store::GetAmount(WithoutFailedLevel), 4);
    session.IsExtraShiftLevel = false;
    levelEvents().raise({.kind = LevelEvent::Started});
    // An ordinary start without a win in between drops the streak from 4 to 0.
    EXPECT_EQ(Store::GetAmount(WithoutFailedLevel), 0);
}

TEST_F(CountingTest, BoosterThatIsUnlimitedAtTheMomentIsNotUsedUp) {
    // Brings the counters to 0 through the listener in SetUp. It has to come before the boosters
    // are used.
    levelEvents().raise({.kind = LevelEvent::Started});
    MyDB::SaveRewardData(RewardType::TwoXCoinInfinite, 10);
    for (RewardType booster : {RewardType::TwoXCoin, RewardType::NoBurn, RewardType::CandyBooster})
        levelEvents().raise({.kind = LevelEvent::BoosterUsed, .booster = booster});
    // Three boosters are used, but TwoXCoin is unlimited at that time, so only NoBurn and
    // CandyBooster count here. The counter for TwoXCoin itself still goes up, as the next line
    // shows.
    EXPECT_EQ(SPrefs::GetInt(Tasks::DailyTaskKeyAnyBooster), 2);
    EXPECT_EQ(SPrefs::GetInt(Tasks::DailyTaskKeyTwoXCoin), 1);
    EXPECT_EQ(SPrefs::GetInt(Tasks::DailyTaskKeyCandyBooster), 1);
    EXPECT_EQ(Store::GetAmount(UseCandy), 1);
}

TEST_F(CountingTest, BoostersCountInBonusRoundsButNotInExtraShifts) {
    play();
    GameController& level = *GameController::instance;
    level.NoBurnBooster = true;
    // First an extra shift, then a bonus round. The amount stays 0 after the former and becomes 1
    // after the latter.
    for (const bool isBonusLevel : {false, true}) {
        state<LevelWon>().run(LevelWonPlace::LifeBack, LevelWonPlace::OwnCounter,
                              WonLevel{1, 7, 2, false, 0, 0, !isBonusLevel, false, isBonusLevel, level});
        EXPECT_EQ(Store::GetAmount(WinwithNoburn), int(isBonusLevel));
    }
}

TEST_F(CountingTest, UpgradesSpendingAndHoursCount) {
    levelEvents().raise({.kind = LevelEvent::Started});
    // Far more than the upgrades cost, so no purchase fails for lack of coins.
    SPrefs::SetInt(DBKeys::GameTotalCoins, 1'000'000);
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 11);
    int spent = 0;
    for (const ItemMaster& item : TruckMenu::Load(1)->items)
        while (!isFullyUpgraded(item)) {
            // The price is read before buying, because it belongs to the next upgrade and the
            // purchase moves the item on.
            spent += priceOfUpgrade(item).coins;
            // Also ends the loop when a purchase is refused. The item would otherwise stay below
            // its last upgrade and the loop would not end.
            ASSERT_EQ(buyUpgrade(item), UpgradeResult::Bought) << item.ItemID;
        }
    EXPECT_EQ(Store::GetAmount(SpendCoinsForUpgrade), spent);
    EXPECT_EQ(SPrefs::GetInt(Tasks::DailyTaskKeyKitchenUpgrade), spent);
    // Every item of truck 1 is now at its last upgrade, which counts once for the truck and not
    // once for each item.
    EXPECT_EQ(Store::GetAmount(CompleteAllUpgradesForRestaurant), 1);

    MyDB::SaveRewardData(RewardType::Diamond, 8);
    // A negative amount is spending. The 8 gained before it do not count, so the result is 5.
    MyDB::SaveRewardData(RewardType::Diamond, -5);
    EXPECT_EQ(Store::GetAmount(SpendDiamonds), 5);

    // Two hours pass second by second, 7200 calls, without the game having to run that long. The
    // amount is read after a short step of the game.
    for (int second = 0; second < 2 * 3600; second++) state<GameTimeRecord>().addSecond();
    steps(.1);
    EXPECT_EQ(Store::GetAmount(Play1hourStraight), 2);
}

}  // namespace
