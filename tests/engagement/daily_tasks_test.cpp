/*
 * Tests the daily tasks from their choice to their payout: first rule by rule in one running game,
 * then in a game that is killed again and again. Progress goes in through Count, money comes out
 * through Claim, and CheckForTodaysTasks has to run before both, as it sets up the tasks for the
 * date on the game clock. The kill test keeps one save folder, so a new Player goes on where the
 * killed one stopped, and the balances are compared with counters that play keeps in the same
 * save.
 */
#include <algorithm>
#include <filesystem>
#include <random>
#include <set>

#include "core/start.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engagement/achievements/achievement_static_class.h"
#include "engagement/tasks/daily_task_keys.h"
#include "engagement/tasks/daily_task_master.h"
#include "engine/scene/world.h"
#include "rewards/payout.h"
#include "support/game_test.h"
#include "support/kill_count.h"
#include "support/killed_process.h"

using namespace vantorel;
using Master = DailyTaskMaster;
using Refreshed = Master::Refreshed;

namespace {

struct DailyTasksTest : GameTest {
    void SetUp() override {
        startCore();
        SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 5);
        SPrefs::SetInt(DBKeys::GameTotalCoins, 0);
        SPrefs::SetInt(DBKeys::GameTotalDiamonds, 12);
        Master::CheckForTodaysTasks();
    }
    // Adds the whole target at once, so the task is complete whatever progress it had before.
    static void finish(const DailyTask& task) { Master::Count(task.Task, task.TargetValue); }
    static std::shared_ptr<Payout> claim(const DailyTask& task) { return Master::Claim(task, world().scene()); }
    static std::set<std::string> names() {
        std::set<std::string> all;
        for (const DailyTask& task : Master::Today()) all.insert(task.name);
        return all;
    }
};

TEST_F(DailyTasksTest, EachTaskPaysOnceAndTheThirdOpensTheChest) {
    const auto tasks = Master::Today();
    ASSERT_EQ(tasks.size(), 3);
    EXPECT_FALSE(claim(tasks[0]));
    EXPECT_EQ(MyDB::GetRewardData(RewardType::Coin), 0);
    for (const DailyTask& task : tasks) {
        finish(task);
        EXPECT_TRUE(Master::IsAnyRewardClaimable());
        // A claim returns a payout object just for the third task, the one that opens the chest.
        // The first two claims pay their coins but return null, as does a claim that pays nothing.
        EXPECT_EQ(claim(task) != nullptr, task.name == tasks[2].name);
        EXPECT_FALSE(claim(task));
    }
    // Three tasks at 100 coins and the chest's 300 make 600. The chest also adds 3 diamonds to the
    // 12 of the setup, which makes 15.
    EXPECT_EQ(MyDB::GetRewardData(RewardType::Coin), 3 * 100 + 300);
    EXPECT_EQ(MyDB::GetRewardData(RewardType::Diamond), 12 + 3);
    EXPECT_EQ(AchievementStaticClass::GetAmount(Achievements::CompleteDailyTask), 1);
    EXPECT_TRUE(Master::isChestOpen());
}

TEST_F(DailyTasksTest, ANewDayBeginsWithItsDateAndNotWithTheDayOfTheMonth) {
    const DailyTask task = Master::Today()[0];
    finish(task);
    game.clock.utc = game.clock.utc + Span::hours(5);
    EXPECT_FALSE(Master::CheckForTodaysTasks());
    // The same day of the next month: a check that compared just the day number would see no
    // change here. The claim comes before the next check, so the old tasks are still the stored
    // ones and this finished one has to be refused by its date.
    game.clock.utc = game.clock.utc.addMonths(1);
    EXPECT_FALSE(claim(task)) << "the tasks of the day before pay nothing, even while their panel is still open";
    EXPECT_TRUE(Master::CheckForTodaysTasks());
    EXPECT_FALSE(Master::IsAnyRewardClaimable());
}

TEST_F(DailyTasksTest, OnlyADayWithTheTaskCounts) {
    const auto today = names();
    for (TaskType type : {TaskType::Coin, TaskType::Dish, TaskType::Tips, TaskType::TwoX}) Master::Count(type, 7);
    // The names must be spelled exactly as the tasks spell them. With another spelling, a task on
    // show would be taken for an absent one and its 7 would fail against the expected 0.
    for (const auto& [name, key] : {std::pair{"CoinsChallege", DailyTaskKeys::DailyTaskKeyCoin},
                                    {"DishesChallenge", DailyTaskKeys::DailyTaskKeyDish},
                                    {"TipChallenge", DailyTaskKeys::DailyTaskKeyTips},
                                    {"2XChallange", DailyTaskKeys::DailyTaskKeyTwoXCoin}})
        EXPECT_EQ(SPrefs::GetInt(key), today.contains(name) ? 7 : 0) << name;
}

TEST_F(DailyTasksTest, AWinShowsOnlyTheTasksThatItsLevelHasAdvanced) {
    const auto tasks = Master::Today();
    // This progress comes before levelStarts, so it belongs to no level and the list stays empty
    // until the second task advances.
    Master::Count(tasks[0].Task, 1);
    Master::levelStarts();
    EXPECT_TRUE(Master::advancedInLevel().empty());
    Master::Count(tasks[1].Task, tasks[1].TargetValue);
    const auto advanced = Master::advancedInLevel();
    ASSERT_EQ(advanced.size(), 1);
    EXPECT_EQ(advanced[0].task.name, tasks[1].name);
    EXPECT_EQ(advanced[0].before, 0);
}

TEST_F(DailyTasksTest, AReplacedTaskCostsDiamondsOnceADayAndIsNeverOneOnShow) {
    // The first pass pays 5 of the 12 diamonds and the second is free, so 7 remain after both.
    for (int times = 0; times < 2; times++) {
        const DailyTask old = Master::Today()[1];
        const auto before = names();
        ASSERT_EQ(Master::RefreshTask(old, Master::costsDiamonds()), Refreshed::Done);
        EXPECT_FALSE(before.contains(Master::Today()[1].name));
        EXPECT_EQ(Master::Today()[1].taskGroup, old.taskGroup);
        EXPECT_EQ(MyDB::GetRewardData(RewardType::Diamond), 12 - 5);
        // The old task is no longer on show, so the repeated request is refused even when no
        // diamonds are asked for.
        EXPECT_EQ(Master::RefreshTask(old, false), Refreshed::NoOtherTask) << "a second tap";
    }
    const DailyTask task = Master::Today()[1];
    SPrefs::SetInt(DBKeys::GameTotalDiamonds, 4);
    EXPECT_EQ(Master::RefreshTask(task, true), Refreshed::NotEnoughDiamonds);
    finish(task);
    EXPECT_EQ(Master::RefreshTask(task, false), Refreshed::NoOtherTask) << "it can be claimed";
}

// ---- kills

constexpr const char *ClaimsInAll = "test_claims", *RefreshesInAll = "test_refreshes";  // counted in the same frame

// A running game on the save in the folder. Creating one resumes that save, which is how the test
// sees what a kill has left behind.
struct Player {
    explicit Player(const std::filesystem::path& folder)
        : game([&] {
              GameOptions options;
              options.data = folder;
              options.date = Date::of(2027, 1, 5);
              return options;
          }()) {
        startCore();
        // The options start the clock at the same date in each run, so the days already played are
        // added from the save. This must precede the check for tasks, or a restart would look like
        // a return to the first day.
        game.clock.utc = game.clock.utc + Span::days(SPrefs::GetInt("test_days"));
        SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 5);
        Master::CheckForTodaysTasks();
    }
    Game game;
};

void count(const char* key) { SPrefs::SetInt(key, SPrefs::GetInt(key) + 1); }

/// Replaces, finishes or claims a task, or begins the next day.
void play(Game& game) {
    // Takes one step per call, for the first unclaimed task: replace it if that still costs
    // diamonds today, else finish it, else claim it. With three claimed tasks the loop runs out
    // and the next day begins.
    for (const DailyTask& task : Master::Today()) {
        if (task.isClaimed()) continue;
        if (Master::costsDiamonds() && Master::RefreshTask(task, true) == Refreshed::Done) return count(RefreshesInAll);
        if (!task.isClaimable()) return Master::Count(task.Task, task.TargetValue);
        Master::Claim(task, world().scene());
        return count(ClaimsInAll);
    }
    game.clock.utc = game.clock.utc + Span::days(1);
    count("test_days");
    Master::CheckForTodaysTasks();
}

TEST(KilledDailyTasks, NothingIsLostOrPaidTwice) {
    const auto folder = std::filesystem::temp_directory_path() / ("daily-tasks-" + std::to_string(getpid()));
    {
        Player player(folder);
        SPrefs::SetInt(DBKeys::GameTotalCoins, 0);
        SPrefs::SetInt(DBKeys::GameTotalDiamonds, 1000);
        player.game.step(1. / 60);
    }
    std::mt19937 random(3);
    const int kills = killCount(30);
    int claims = 0;
    for (int run = 0; run < kills && !testing::Test::HasFailure(); run++) {
        killWhilePlaying(random, [&](const auto& beginFrame) {
            Player player(folder);
            // Has no end of its own: the run goes on until it is killed or the game reports an
            // error.
            while (player.game.errors() == 0) {
                beginFrame();
                play(player.game);
                player.game.step(1. / 60);
            }
        });
        const Player player(folder);
        claims = SPrefs::GetInt(ClaimsInAll);
        // Whole division counts the chests: 7 claims make 2 chests, so 700 + 600 = 1300 coins. A
        // day ends only after three claims, so with 2 days passed, 7 - 6 = 1 claim belongs to
        // today.
        const int refreshes = SPrefs::GetInt(RefreshesInAll), chests = claims / 3;
        EXPECT_EQ(MyDB::GetRewardData(RewardType::Coin), claims * 100 + chests * 300);
        EXPECT_EQ(MyDB::GetRewardData(RewardType::Diamond), 1000 + chests * 3 - refreshes * Master::RefreshPrice);
        EXPECT_EQ(Master::claimedToday(), claims - SPrefs::GetInt("test_days") * 3);
    }
    // Guards against an empty success: the runs must have got far enough to claim more often than
    // they were killed.
    EXPECT_GT(claims, kills);
    std::filesystem::remove_all(folder);
}

}  // namespace
