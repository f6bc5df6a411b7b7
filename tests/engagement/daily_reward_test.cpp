/*
 * Checks the daily reward with its streak and milestones, the extras paid for ads, and the gift of
 * the day. The tests move the game's clock, let DailyRewardInitilizer validate the date, claim,
 * and compare balances and the position in the streak. The position depends on the dates at which
 * validation runs, so the clock and DateValidation normally move together. Claims leave their date
 * in SPrefs, which decides whether another one is due.
 */
#include "engagement/daily_reward/daily_reward_initilizer.h"

#include "accounts/cloud_save_keys.h"
#include "core/game_utilities.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engagement/achievements/achievement_static_class.h"
#include "engagement/daily_reward/daily_reward_extras.h"
#include "engagement/daily_reward/daily_reward_handler.h"
#include "engagement/gift_of_the_day/gift_of_the_day.h"
#include "events/news/news_feed.h"
#include "leveldata/sheets/ab_testing_events_manager.h"
#include "support/game_test.h"
#include "support/ready_ads.h"

using namespace vantorel;
using Daily = DailyRewardInitilizer;

namespace {

struct DailyRewardTest : GameTest {
    DailyRewardTest() {
        MyDB::installWhenFresh();
        // Four days before the new year, so that a streak of a week crosses it.
        goTo(Date::of(2026, 12, 28, 9));
    }
    // Sets the clock and validates at once. Tests that change the clock alone show what happens
    // while the game stays open.
    void goTo(Date date) {
        game.clock.utc = date;
        Daily::DateValidation();
    }
    void nextDay(int days = 1) { goTo(GameUtilities::Now() + Span::days(days)); }
    static int coins() { return MyDB::GetRewardData(RewardType::Coin); }
    // Gives the first reward of a day as it stands now, which can change with a claim. An empty
    // list throws.
    static int amountOf(int index) { return Daily::rewardsOf(index).at(0).Amount; }
};

}  // namespace

TEST_F(DailyRewardTest, PaysOnceADayAndStartsOverAfterAMissedDay) {
    const int before = coins();
    EXPECT_EQ(Daily::currentRewardIndex(), 0);
    ASSERT_TRUE(Daily::GiveReward({}));
    EXPECT_FALSE(Daily::GiveReward({}));
    EXPECT_FALSE(Daily::GiveDoubleReward({}));
    EXPECT_EQ(coins(), before + amountOf(0) * 2);  // day 1 now has its replacement, which is half as much
    for (int day = 1; day < 8; day++) {            // over the end of the year
        nextDay();
        EXPECT_EQ(Daily::currentRewardIndex(), day);
        EXPECT_TRUE(Daily::GiveReward({}));
    }
    EXPECT_EQ(Daily::Streak(), 8);
    // One less than the streak, as it has counted the seven changes from one day to the next.
    EXPECT_EQ(SPrefs::GetInt(CloudSaveKeys::MaxContiniousDayPlayed), 7);

    // Two days on means that one was missed: the index is back at 0, while Streak() still gives
    // the old 8.
    nextDay(2);
    EXPECT_EQ(Daily::currentRewardIndex(), 0);
    EXPECT_TRUE(Daily::isWaiting());
    EXPECT_EQ(Daily::Streak(), 8);
    EXPECT_EQ(amountOf(1), 30);  // its replacement, until the first day is claimed again
    Daily::GiveReward({});
    EXPECT_EQ(amountOf(1), 50);
    EXPECT_FALSE(Daily::isWaiting());
    game.clock.utc = game.clock.utc + Span::days(1);  // while the player looks at the map
    EXPECT_TRUE(Daily::isWaiting());
}

TEST_F(DailyRewardTest, RefusesAClaimWhileTheClockIsSetBack) {
    Daily::GiveReward({});
    goTo(GameUtilities::Now() - Span::days(1));
    EXPECT_FALSE(Daily::isWaiting());
    // The claim made on the later date blocks the earlier day, so turning the clock back earns no
    // second reward.
    EXPECT_FALSE(Daily::GiveReward({}));

    // A date that cannot be read is deleted and does not block the claim.
    SPrefs::SetString(CloudSaveKeys::DailyRewardClaimedDay, "yesterday");
    EXPECT_TRUE(Daily::CanCollectRewardToday());
    EXPECT_FALSE(SPrefs::HasKey(CloudSaveKeys::DailyRewardClaimedDay));
}

TEST_F(DailyRewardTest, AStreakGoesOnWhenTheClockIsRightAgain) {
    // Validation alone moves the streak on. The two days take the index to 2 though the first was
    // not claimed.
    nextDay();
    nextDay();
    Daily::GiveReward({});
    const Date right = GameUtilities::Now();
    // One clock is years behind and one 60 days ahead. The claims tried there must neither end the
    // streak nor make the right day due again.
    for (const Date wrong : {Date::of(2021, 1, 1), right + Span::days(60)}) {
        goTo(wrong);
        Daily::GiveReward({});
        goTo(right);
        EXPECT_EQ(Daily::currentRewardIndex(), 2);
        EXPECT_FALSE(Daily::isWaiting()) << "It was claimed before.";
    }
    goTo(right + Span::days(60));
    Daily::GiveReward({});
    goTo(right + Span::days(1));
    // The claim made 60 days ahead does not hold back the next real day, which continues with
    // index 3.
    EXPECT_EQ(Daily::currentRewardIndex(), 3);
    EXPECT_TRUE(Daily::isWaiting());
}

TEST_F(DailyRewardTest, TheNewsOfferItOnlyOnceItIsUnlocked) {
    startDailyReward();
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 5);
    EXPECT_TRUE(Daily::isWaiting());
    // At level 5 the reward is already waiting, but the news list it only from 6.
    EXPECT_TRUE(state<NewsFeed>().rewards().empty());
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 6);
    EXPECT_EQ(state<NewsFeed>().rewards().size(), 1u);
}

TEST_F(DailyRewardTest, EndsWithDay100) {
    for (int day = 1; day < 98; day++) nextDay();
    // Day 1 plus 97 further days. The milestone is the day itself until its claim, and then the
    // next one, 100.
    EXPECT_EQ(Daily::currentMileStone(), 98);
    Daily::GiveReward({});
    EXPECT_EQ(Daily::currentMileStone(), 100);
    nextDay();
    nextDay();
    const int before = coins();
    Daily::GiveReward({});
    EXPECT_EQ(coins(), before + 2000);
    EXPECT_EQ(Daily::Streak(), 100);
    // With no milestone beyond 100 the value stays there. The day after starts the rewards over.
    EXPECT_EQ(Daily::currentMileStone(), 100);
    nextDay();
    EXPECT_EQ(Daily::currentRewardIndex(), 0);
}

TEST_F(DailyRewardTest, AnExtraIsPaidForAnAdAndRests) {
    const ReadyAds& ads = ReadyAds::provide();
    // Progress for achievements needs an unlocked level above 1, and the coins from the extra are
    // counted as earned below.
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 5);
    const int before = coins();
    for (int ad = 1; ad <= 2; ad++) {
        DailyRewardExtras::WatchAdReward(2);
        ads.watcher->GiveAdWatchReward();
        EXPECT_EQ(coins(), before + 100 * ad);
        EXPECT_EQ(AchievementStaticClass::GetAmount(Achievements::EarnCoins), 100 * ad);
        EXPECT_EQ(DailyRewardExtras::all()[2].rest(), Span::minutes(10));
        // Exactly the length of the rest, so the extra has to be available again at its last
        // moment and not after it.
        game.clock.utc = game.clock.utc + Span::minutes(10);
    }
}

TEST_F(DailyRewardTest, ADownloadedSheetReplacesTheDaysThatItHas) {
    const auto supply = [](const char* rows) {
        state<ABTestingEventsManager>().supply("Daily100Days", Data::fromJson(rows));
    };
    supply(R"([{"Rank":1,"RewardType":"Coin","RewardAmount":7},{"Rank":2,"RewardType":"Diamond","RewardAmount":8}])");
    EXPECT_EQ(amountOf(0), 7);
    EXPECT_EQ(amountOf(1), 8);
    // The sheet has no row for day 100, which therefore keeps its built-in reward.
    EXPECT_EQ(amountOf(99), 2000);
    supply(R"([{"Rank":1,"RewardType":"Coin","RewardAmount":0}])");  // a broken row
    // An amount of 0 is not accepted, so day 1 falls back to its built-in 50 and does not keep the
    // 7 of the earlier sheet.
    EXPECT_EQ(amountOf(0), 50);
}

TEST_F(DailyRewardTest, TheGiftOfTheDayIsDrawnOnceAndPaidOnce) {
    std::set<RewardType> seen;
    for (int day = 0; day < 60; day++) {
        const RewardDataType gift = GiftOfTheDay::GetReward();
        // Asking again on the same day must not draw another gift, or the player could be paid
        // something other than what was shown.
        EXPECT_EQ(GiftOfTheDay::GetReward().rewardType, gift.rewardType);
        seen.insert(gift.rewardType);
        // Read anew each day, for the type drawn, because the gifts of earlier days have already
        // changed the balances.
        const int before = MyDB::GetRewardData(gift.rewardType);
        EXPECT_TRUE(GiftOfTheDay::CollectTodaysReward({}));
        EXPECT_FALSE(GiftOfTheDay::CollectTodaysReward({}));
        EXPECT_EQ(MyDB::GetRewardData(gift.rewardType), before + 1);
        nextDay();
    }
    // Over 60 days each of the six possible types has to come up, and TwoXCoin is not among them.
    EXPECT_EQ(seen.size(), 6u);
    EXPECT_FALSE(seen.contains(RewardType::TwoXCoin));
}
