/*
 * Runs the game several times over one temporary folder to check that play-time rewards are paid
 * once and that unclaimed ones wait for the next run. A PlayRun starts a game on the folder's
 * saved data and ends it when it goes out of scope, so consecutive blocks in a test are
 * consecutive runs. Played time is added to GameTimeRecord by hand, without waiting. The
 * FreeRewardsTest cases need no second run: they move the game's clock or report watched ads
 * themselves, then compare balances.
 */
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "core/time/game_time_record.h"
#include "engagement/free_rewards/free_ads.h"
#include "engagement/free_rewards/free_coins.h"
#include "engagement/play_time/static_play_time_rewards_data.h"
#include "leveldata/sheets/ab_testing_events_manager.h"
#include "support/game_test.h"
#include "support/ready_ads.h"
#include "support/temp_folder.h"

using namespace vantorel;
using PlayTime = StaticPlayTimeRewardsData;

namespace {

GameOptions optionsIn(const std::filesystem::path& folder) {
    GameOptions options;
    options.data = folder;
    return options;
}

/// One run of the game, in which the player plays for some minutes.
struct PlayRun {
    Game game;

    explicit PlayRun(const std::filesystem::path& folder) : game(optionsIn(folder)) {
        MyDB::installWhenFresh();
        PlayTime::start();
        PlayTime::startCounting();
    }
    // The body runs before game is destroyed, so one last frame can still bring out errors that
    // come with a frame, and they are counted here.
    ~PlayRun() {
        game.step(1. / 60);
        EXPECT_EQ(game.errors(), 0) << testing::PrintToString(game.errorTexts());
    }
    // Four minutes add 240 seconds in one go. No frame is stepped meanwhile, so nothing that works
    // frame by frame sees this time pass.
    static void play(int minutes) {
        for (int i = 0; i < minutes * 60; i++) state<GameTimeRecord>().addSecond();
    }
};

int coins() { return MyDB::GetRewardData(RewardType::Coin); }

}  // namespace

TEST(PlayTimeTest, PaysReachedRewardsOnceAndTheRestInTheNextRun) {
    const TempFolder folder;
    int before = 0;
    {
        const PlayRun run(folder.path);
        before = coins();
        PlayRun::play(4);
        // Reward 0 is due at 5 minutes, which is 300 seconds. After 240 the claim is refused and
        // 60 are left.
        EXPECT_FALSE(PlayTime::Claim(0, {}));
        EXPECT_EQ(PlayTime::GetNextRewardTimeInSeconds(), 60);
        PlayRun::play(8);  // 12 minutes: the rewards for 5 and 10 are reached
        EXPECT_TRUE(PlayTime::Claim(0, {}));
        EXPECT_FALSE(PlayTime::Claim(0, {}));
        // Reward 1 is ready but stays unclaimed in this run. It doesn't count as pending yet,
        // since pendingRewards lists what earlier runs left behind.
        EXPECT_TRUE(PlayTime::isRewardReady());
        EXPECT_EQ(coins(), before + 25);
        EXPECT_TRUE(PlayTime::pendingRewards().empty());
    }
    {
        // This run ends without paying anything. Reward 1 must outlive it and still be pending in
        // the run after, while the status of reward 0 starts again at None.
        const PlayRun killedBeforeTheMap(folder.path);
        EXPECT_EQ(PlayTime::statusOf(0), RewardStatus::None);
    }
    {
        const PlayRun run(folder.path);
        EXPECT_EQ(PlayTime::pendingRewards(), std::vector{1});
        EXPECT_TRUE(PlayTime::GivePendingRewards());
        EXPECT_FALSE(PlayTime::GivePendingRewards());
        EXPECT_EQ(coins(), before + 25 + 50);
        // The rewards start over in this run, so 25 and 50 are paid a second time, followed by 100
        // and 200. After that the next milestone moves from 60 to 120 minutes, and streakTime
        // holds the 60 that were completed.
        PlayRun::play(61);
        EXPECT_EQ(PlayTime::GetTime(PlayTime::mileStone()), 60);
        EXPECT_TRUE(PlayTime::claimAll({}));
        EXPECT_FALSE(PlayTime::claimAll({}));
        EXPECT_EQ(coins(), before + 25 + 50 + 25 + 50 + 100 + 200);
        EXPECT_EQ(PlayTime::GetTime(PlayTime::mileStone()), 120);
        EXPECT_EQ(PlayTime::streakTime(), 60);
    }
    const PlayRun last(folder.path);
    EXPECT_TRUE(PlayTime::pendingRewards().empty());
}

TEST(PlayTimeTest, PaysAPreviousRunByTheSheetThatHasArrivedSince) {
    const TempFolder folder;
    {
        // The temporary PlayRun lives until the end of this statement, so the whole run takes
        // place here and leaves both reached rewards unclaimed.
        PlayRun(folder.path).play(12);
    }
    const PlayRun run(folder.path);
    EXPECT_EQ(PlayTime::pendingRewards(), (std::vector{0, 1}));
    // The new sheet asks 10 minutes for reward 0 and 20 for reward 1. The 12 minutes of the
    // earlier run reach only the first, so 70 coins are paid and no diamonds, although both
    // rewards were pending before.
    state<ABTestingEventsManager>().supply("PlayTime", Data::fromJson(R"([
        {"ShowTime":10,"NextRewardTime":10,"RewardType":"Coin","RewardAmount":70},
        {"ShowTime":20,"NextRewardTime":20,"RewardType":"Diamond","RewardAmount":2},
        {"ShowTime":30,"NextRewardTime":30,"RewardType":"Coin","RewardAmount":90}])"));
    const int before = coins(), diamonds = MyDB::GetRewardData(RewardType::Diamond);
    EXPECT_TRUE(PlayTime::GivePendingRewards());
    EXPECT_EQ(coins(), before + 70);
    EXPECT_EQ(MyDB::GetRewardData(RewardType::Diamond), diamonds);
    EXPECT_FALSE(PlayTime::settlePreviousRuns());
}

struct FreeRewardsTest : GameTest {
    FreeRewardsTest() {
        MyDB::installWhenFresh();
        // Ten minutes before the year ends, so the half hour of gathering runs across midnight and
        // into a new year.
        game.clock.utc = Date::of(2026, 12, 31, 23, 50);
    }
};

TEST_F(FreeRewardsTest, CoinsGatherForHalfAnHour) {
    const int before = coins();
    EXPECT_TRUE(FreeCoins::Collect({}));
    EXPECT_FALSE(FreeCoins::Collect({}));
    EXPECT_EQ(coins(), before + 100);
    EXPECT_EQ(FreeCoins::gathered(), 0);
    // One coin gathers every 18 seconds. After 18 * 99 = 1782 seconds there are 99, one short of
    // what the button asks for; another 18 complete the 1800 seconds of half an hour.
    game.clock.utc = game.clock.utc + Span::seconds(18 * 99);
    EXPECT_EQ(FreeCoins::gathered(), 99);
    EXPECT_FALSE(FreeCoins::IsCollectButtonAvailable());
    game.clock.utc = game.clock.utc + Span::seconds(18);
    EXPECT_TRUE(FreeCoins::Collect({}));
}

TEST_F(FreeRewardsTest, EveryFifthAdAlsoPaysTheBoosterOnOffer) {
    const ReadyAds& ads = ReadyAds::provide();
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 13);
    const int diamonds = MyDB::GetRewardData(RewardType::Diamond);
    for (int round = 0; round < 8; round++) {
        // Read before the ads, because the last ad of a round both pays this booster and puts
        // another one on offer.
        const RewardType booster = FreeAds::Booster();
        const int before = MyDB::GetRewardData(booster);
        // Progress runs from 0 to AdsForBooster - 1 and is back at 0 when the next round begins.
        // The balance is compared before each ad to show that the booster isn't paid early.
        for (int ad = 0; ad < FreeAds::AdsForBooster; ad++) {
            EXPECT_EQ(FreeAds::Progress(), ad);
            EXPECT_EQ(MyDB::GetRewardData(booster), before);
            FreeAds::WatchAds({});
            // The reward is reported by hand, in place of an ad that was watched to its end.
            ads.watcher->GiveAdWatchReward();
        }
        EXPECT_EQ(MyDB::GetRewardData(booster), before + 1);
        EXPECT_NE(FreeAds::Booster(), booster);
        EXPECT_GE(FreeAds::Booster(), RewardType::ExtraChanceCustomer);  // the player's level has unlocked only chances
        EXPECT_LE(FreeAds::Booster(), RewardType::ExtraChanceThreeConstraint);
    }
    // Each ad also pays 3 diamonds, whether or not it completes a round: 8 rounds of 5 ads make
    // 120.
    EXPECT_EQ(MyDB::GetRewardData(RewardType::Diamond), diamonds + 8 * 5 * 3);
}
