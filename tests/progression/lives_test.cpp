/*
 * Sets the clock by hand to check how lives are spent, come back every 15 minutes, are bought and
 * become unlimited. Time passes only when a test moves the clock, and the lives follow at the next
 * Update(). The countdown is kept in the save as an end and a start, so a test can also write it
 * there directly, as if the game had been closed meanwhile.
 */
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "progression/lives/free_1hr_unlimited_time.h"
#include "progression/lives/heart_refill_timer.h"
#include "progression/lives/lives_keys.h"
#include "support/game_test.h"

using namespace vantorel;

namespace {

struct LivesTest : GameTest {
    LivesTest() { MyDB::installWhenFresh(); }

    // Refers to the state of the game that GameTest has already set up, as base classes are
    // constructed before members.
    HeartRefillTimer& lives = state<HeartRefillTimer>();
    const std::string timer = nameOf(TimerKeys::LifeTimer);

    void itIs(Date now) { game.clock.utc = now; }
    // Runs a single Update() after the jump, however long it is, so that one call must make up for
    // all the time passed.
    void pass(double minutes) {
        itIs(game.clock.utc + Span::minutes(minutes));
        lives.Update();
    }
    double minutesToNext() { return HeartRefillTimer::untilNextLife().totalMinutes(); }
};

}  // namespace

TEST_F(LivesTest, ComeBackWhileTheGameIsClosed) {
    struct Case {
        const char* what;
        int lives;
        Date start, now;  // the countdown took 15 minutes from `start`
        // What must be there at `now`. With 1 life and a start at 12:00, lives are due at 12:15
        // and 12:30, so at 12:35 there are 3 and the next is 10 minutes away. At 12:37:30 the
        // remaining 7.5 minutes are expected as 8. Full lives have no countdown, hence 0.
        int then;
        int minutesToNext;
    } cases[] = {
        {"not yet", 2, Date::of(2026, 5, 4, 12), Date::of(2026, 5, 4, 12, 14), 2, 1},
        {"just now", 2, Date::of(2026, 5, 4, 12), Date::of(2026, 5, 4, 12, 15), 3, 15},
        {"22.5 minutes later", 1, Date::of(2026, 5, 4, 12), Date::of(2026, 5, 4, 12, 37, 30), 3, 8},
        {"20 minutes later", 1, Date::of(2026, 5, 4, 12), Date::of(2026, 5, 4, 12, 35), 3, 10},
        {"a whole period later", 1, Date::of(2026, 5, 4, 12), Date::of(2026, 5, 4, 12, 30), 3, 15},
        {"all of them", 2, Date::of(2026, 5, 4, 12), Date::of(2026, 5, 4, 12, 55), 5, 0},
        {"a month later", 0, Date::of(2026, 5, 4, 12), Date::of(2026, 6, 4, 12), 5, 0},
        {"over midnight", 0, Date::of(2026, 5, 4, 23, 50), Date::of(2026, 5, 5, 0, 20), 2, 15},
        {"over a month's end", 0, Date::of(2026, 4, 30, 23, 50), Date::of(2026, 5, 1, 0, 20), 2, 15},
        {"over a year's end", 0, Date::of(2026, 12, 31, 23, 50), Date::of(2027, 1, 1, 0, 20), 2, 15},
        {"into a leap day", 0, Date::of(2028, 2, 28, 23, 50), Date::of(2028, 2, 29, 0, 20), 2, 15},
        {"the clock went back by hours", 2, Date::of(2026, 5, 4, 12), Date::of(2026, 5, 4, 7), 2, 15},
        {"the clock went back over midnight", 2, Date::of(2026, 5, 4, 0, 5), Date::of(2026, 5, 3, 23, 0), 3, 15},
        {"the clock went back by a year", 4, Date::of(2026, 5, 4, 12), Date::of(2025, 5, 3, 12), 5, 0},
    };
    for (const Case& c : cases) {
        MyDB::SETDATA(DBKeys::LifeStorage, c.lives);
        // The end and the start have separate entries and must fit together, 15 minutes apart. The
        // start is what shows that the clock was set back: within the same day that gives no life,
        // to an earlier date it gives one, and both begin a new countdown.
        SPrefs::SetString(timer, (c.start + Span::minutes(15)).text());
        SPrefs::SetString(timer + "_StartTime", c.start.text());
        itIs(c.now);
        // More frames at the same moment must not give the same lives again.
        for (int frame = 0; frame < 3; frame++) lives.Update();
        EXPECT_EQ(HeartRefillTimer::GetLife(), c.then) << c.what;
        EXPECT_EQ(minutesToNext(), c.minutesToNext) << c.what;
    }
}

TEST_F(LivesTest, ALevelTakesOneAndAVictoryGivesItBack) {
    EXPECT_TRUE(lives.takeLife());
    EXPECT_EQ(HeartRefillTimer::GetLife(), 4);
    EXPECT_EQ(minutesToNext(), 15);
    lives.giveLifeBack();
    // The lives are full by now, so the second one must not go above the limit.
    lives.giveLifeBack();
    EXPECT_EQ(HeartRefillTimer::GetLife(), 5);
    // A moment without passing time is enough for Update() to remove the countdown that full lives
    // no longer need.
    pass(0);
    EXPECT_TRUE(MyDB::IsTimerNull(timer));

    for (int level = 0; level < 5; level++) EXPECT_TRUE(lives.takeLife());
    EXPECT_FALSE(lives.takeLife());
    lives.giveLifeBack();  // there was none to take
    EXPECT_EQ(HeartRefillTimer::GetLife(), 0);
    pass(15);
    EXPECT_EQ(HeartRefillTimer::GetLife(), 1);
}

TEST_F(LivesTest, NoLevelCostsOneWhileTheyAreUnlimited) {
    MyDB::SETDATA(DBKeys::LifeStorage, 1);
    MyDB::SaveRewardData(RewardType::InfiniteHeartTime, 60);
    pass(0);
    EXPECT_TRUE(lives.takeLife());
    // Nothing was taken while lives were unlimited, so a victory has nothing to return and the
    // stored life stays at 1.
    lives.giveLifeBack();
    EXPECT_EQ(HeartRefillTimer::GetLife(), 1);
    pass(59);
    EXPECT_TRUE(HeartRefillTimer::areUnlimited());
    pass(1);
    EXPECT_FALSE(HeartRefillTimer::areUnlimited());
    EXPECT_TRUE(lives.takeLife());
    // Four lives were missing, and 4 * 15 = 60 minutes went by, so there were 5 before this one
    // was taken.
    EXPECT_EQ(HeartRefillTimer::GetLife(), 4);  // they had come back meanwhile
    EXPECT_EQ(minutesToNext(), 15);
}

TEST_F(LivesTest, ASeasonPassRaisesTheLimit) {
    lives.SetMaxLife(8, true);
    // A raised limit also fills the lives up at once, and a further life doesn't go beyond it.
    EXPECT_EQ(HeartRefillTimer::GetLife(), 8);
    lives.addLife();
    EXPECT_EQ(HeartRefillTimer::GetLife(), 8);
    lives.SetMaxLife(5, false);
    // Lives above the lowered limit are kept: an hour neither removes nor adds any, and they go
    // down only by being taken.
    pass(60);
    EXPECT_EQ(HeartRefillTimer::GetLife(), 8);
    EXPECT_TRUE(lives.takeLife());
    EXPECT_EQ(HeartRefillTimer::GetLife(), 7);
}

TEST_F(LivesTest, DiamondsFillThemUpOnce) {
    using enum HeartRefillTimer::Refill;
    EXPECT_EQ(lives.AddLifesWithGems(), Full);
    MyDB::SETDATA(DBKeys::LifeStorage, 2);
    EXPECT_EQ(lives.AddLifesWithGems(), Done);
    // The second purchase is refused because the lives are full. The diamonds below must therefore
    // have been charged once, from the 50 of a new player.
    EXPECT_EQ(lives.AddLifesWithGems(), Full);
    EXPECT_EQ(HeartRefillTimer::GetLife(), 5);
    EXPECT_EQ(MyDB::GetRewardData(RewardType::Diamond), 50 - HeartRefillTimer::GemAmoutForLife);

    MyDB::SETDATA(DBKeys::LifeStorage, 2);
    // One diamond short of the price: the refusal must leave the lives at 2.
    MyDB::SETDATA(DBKeys::GameTotalDiamonds, HeartRefillTimer::GemAmoutForLife - 1);
    EXPECT_EQ(lives.AddLifesWithGems(), NotEnoughDiamonds);
    EXPECT_EQ(HeartRefillTimer::GetLife(), 2);
}

// The calendar date decides, not the hours passed: 00:01 to 23:59 is still the same day, while a
// single minute over midnight allows a new claim.
TEST_F(LivesTest, ADailyHourCanBeClaimedOnceADay) {
    struct Case {
        const char* what;
        Date claimed, now;
        bool again;
    } cases[] = {
        {"the same day", Date::of(2026, 5, 4, 0, 1), Date::of(2026, 5, 4, 23, 59), false},
        {"the next day", Date::of(2026, 5, 4, 23, 59), Date::of(2026, 5, 5), true},
        {"the same day of the next month", Date::of(2026, 5, 4, 12), Date::of(2026, 6, 4, 12), true},
        {"the same day of the next year", Date::of(2026, 5, 4, 12), Date::of(2027, 5, 4, 12), true},
        {"a new year", Date::of(2026, 12, 31, 23), Date::of(2027, 1, 1, 1), true},
        {"a leap day", Date::of(2028, 2, 28, 12), Date::of(2028, 2, 29, 12), true},
    };
    itIs(cases[0].claimed);
    SPrefs::SetInt(DBKeys::LastHighestLevelCompleted, 2);
    // Two completed levels are too few for the gift; it opens with the third.
    EXPECT_FALSE(Free1HrUnlimitedTime::claimDailyHour({}));
    SPrefs::SetInt(DBKeys::LastHighestLevelCompleted, 3);
    for (const Case& c : cases) {
        // Forgets the claim of the case before, whose date may lie later than this one's.
        SPrefs::DeleteKey(LivesKeys::Daily60minlife);
        itIs(c.claimed);
        EXPECT_TRUE(Free1HrUnlimitedTime::CheckForDailyInfiniteHeart());  // asking costs nothing
        EXPECT_TRUE(Free1HrUnlimitedTime::claimDailyHour({})) << c.what;
        EXPECT_EQ(HeartRefillTimer::unlimitedFor().totalMinutes(), 60) << c.what;
        itIs(c.now);
        EXPECT_EQ(Free1HrUnlimitedTime::claimDailyHour({}), c.again) << c.what;
        // Ends the unlimited time, or the rest of it would add to the 60 minutes expected in the
        // next case.
        SPrefs::DeleteKey(nameOf(TimerKeys::UnlimitedPlayTimeTimer));
    }
}
