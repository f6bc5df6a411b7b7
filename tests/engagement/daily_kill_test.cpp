// Kills the process while the player claims something in every frame. For a long run: KILLS=200 ./test KilledDaily
#include <algorithm>
#include <map>
#include <random>

#include "accounts/cloud_save_keys.h"
#include "app/app.h"
#include "core/start.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engagement/achievements/achievement_claims.h"
#include "engagement/achievements/achievement_static_class.h"
#include "engagement/daily_reward/daily_reward_extras.h"
#include "engagement/daily_reward/daily_reward_initilizer.h"
#include "engagement/free_rewards/free_ads.h"
#include "engagement/free_rewards/free_coins.h"
#include "engagement/gift_of_the_day/gift_of_the_day.h"
#include "engagement/wheel/spin_wheels.h"
#include "engine/scene/world.h"
#include "support/kill_count.h"
#include "support/killed_process.h"
#include "support/ready_ads.h"
#include "support/temp_folder.h"

using namespace vantorel;
using Daily = DailyRewardInitilizer;

namespace {

// The balances that are compared. A reward of a type outside this list would change nothing in the
// comparison, so a new kind of reward has to be added here.
constexpr RewardType Types[] = {RewardType::Coin,
                                RewardType::Diamond,
                                RewardType::MagicBooster,
                                RewardType::CandyBooster,
                                RewardType::InstaServe,
                                RewardType::InstaCook,
                                RewardType::NoBurn,
                                RewardType::TwoXCoin,
                                RewardType::AutoServeBooster,
                                RewardType::ExtraChanceCustomer,
                                RewardType::ExtraChanceTime,
                                RewardType::ExtraChanceThreeConstraint};

std::map<RewardType, int> balances() {
    std::map<RewardType, int> all;
    for (const RewardType type : Types) all[type] = MyDB::GetRewardData(type);
    return all;
}

// The test's own counters lie in SPrefs beside the game's data, so they are there again when the
// folder is opened after a kill.
int counted(const std::string& what) { return SPrefs::GetInt("test_" + what); }
void count(const std::string& what, int more) { SPrefs::SetInt("test_" + what, counted(what) + more); }

// A game on a given data folder together with its ads. The game is declared first because start()
// needs it running, and members are built in the order of their declaration.
struct Visitor {
    Game game;
    ReadyAds& ads;

    explicit Visitor(const std::filesystem::path& folder) : game(optionsIn(folder)), ads(start()) {}
    static GameOptions optionsIn(const std::filesystem::path& folder) {
        GameOptions options = gameOptions();
        options.data = folder;
        return options;
    }
    static ReadyAds& start() {
        startCore();
        // Must give nothing when the folder is already in use. The test expects the first balances
        // plus the counted rewards, and nothing on top for each start.
        MyDB::installWhenFresh();
        SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 5);
        // Notes how often each source has paid and how much of each type. These notes are what the
        // balances are checked against.
        state<RewardsPaid>().listen([](const RewardSource& source, const std::vector<RewardDataType>& rewards) {
            count(source.header, 1);
            for (const RewardDataType& reward : rewards) count(nameOf(reward.rewardType), reward.Amount);
        });
        return ReadyAds::provide();
    }

    /// On the next day, the player takes everything twice.
    void visit() {
        // The day follows from the last claim that was saved, not from a variable, so a new
        // process goes on where the killed one got to. Without a claim the first visit falls on 2
        // January 2026.
        const auto last = Date::parse(SPrefs::GetString(CloudSaveKeys::DailyRewardClaimedDay));
        game.clock.utc = (last ? *last : Date::of(2026, 1, 1)) + Span::days(1);
        // The second tap on the same day must pay nothing, or the counts would run ahead of the
        // days.
        for (int tap = 0; tap < 2; tap++) {
            Daily::GiveReward({});
            GiftOfTheDay::CollectTodaysReward({});
            FreeCoins::Collect({});
            SpinWheels::spinForFree();
        }
        FreeAds::WatchAds({});
        // The reward of an ad is paid when its watcher is told so, which the test does at once.
        ads.watcher->GiveAdWatchReward();
        DailyRewardExtras::WatchAdReward(0);
        ads.watcher->GiveAdWatchReward();
        AchievementStaticClass::AddAmount(Achievements::ServeDishes, 100);
        // Both taps may pay if two steps are reached, so the test compares this count with the
        // claimed steps and not with the days.
        for (int tap = 0; tap < 2; tap++) AchievementClaims::Claim(Achievements::ServeDishes, world().scene());
        SpinWheels::spinBought(SpinnerType::Diamond);
    }
};

}  // namespace

TEST(KilledDaily, EachRewardIsPaidWithItsMark) {
    const TempFolder folder;
    std::map<RewardType, int> expected;
    {
        // The first visitor sets up the folder and is gone at the end of the block, before another
        // game opens the same data.
        const Visitor visitor(folder.path);
        expected = balances();
    }
    const std::map<RewardType, int> initial = expected;
    int days = 0;
    // A fixed seed gives the same random numbers in each run of the test.
    std::mt19937 random(5);
    for (int run = 0; run < killCount(30) && !testing::Test::HasFailure(); run++) {
        killWhilePlaying(random, [&](const auto& beginFrame) {
            Visitor visitor(folder.path);
            // Has no end of its own: the kill ends it, or an error in the game.
            while (visitor.game.errors() == 0) {
                beginFrame();
                visitor.visit();
                visitor.game.step(1. / 60);
            }
        });
        const Visitor visitor(folder.path);
        // Fails if a kill has separated a payment from its note, since the balance would then be
        // off by that reward.
        for (const RewardType type : Types) expected[type] = initial.at(type) + counted(nameOf(type));
        EXPECT_EQ(balances(), expected);
        days = counted("Daily Rewards!");
        // The streak grows with each claimed day and stops at Days, so long runs need the limit.
        EXPECT_EQ(Daily::Streak(), std::min(days, Daily::Days));
        EXPECT_EQ(counted("Gift Of the Day!"), days);
        EXPECT_EQ(counted("Free Coins!"), days);
        // One free spin and one bought spin a day.
        EXPECT_EQ(counted("Spinner Rewards!"), 2 * days);
        EXPECT_EQ(counted("WatchAd Diamonds!"), days);
        EXPECT_EQ(counted("Your extra gift!"), days);
        const auto achievements = AchievementClaims::all();
        const auto dishes = std::ranges::find(achievements, Achievements::ServeDishes, &AchivementProgressData::type);
        EXPECT_EQ(counted("Achievement Rewards"), dishes->claimedSteps());
        // The progress begins again at 0 when the booster is reached, hence the remainder. The
        // bought spins follow the same rule with their jackpot.
        EXPECT_EQ(FreeAds::Progress(), days % FreeAds::AdsForBooster);
        EXPECT_EQ(SpinWheels::GetCounterForPurchaseSpin(SpinnerType::Diamond), days % SpinWheels::SpinsForJackpot);
    }
    // Requires more than one saved day per kill on average. Otherwise the kills came too early to
    // test a claim.
    EXPECT_GT(days, killCount(30));
}
