/*
 * Checks the game's clock, countdowns, stored timers and play times against a device clock that
 * the tests turn themselves. Changing device alone stands for a clock set by hand, sleep moves the
 * uptime as well, and steps runs the game. ServerTimeCheckController, where a test adds it,
 * settles which time GameUtilities::Now gives, and it also serves as host for the BaseTimers.
 * GlobalTimerScript and GameTimeRecord keep their times in SPrefs instead.
 */
#include <optional>

#include "accounts/identity/identity.h"
#include "connection/cloud.h"
#include "core/game_utilities.h"
#include "core/platform.h"
#include "core/service.h"
#include "core/session/global_variable.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "core/time/base_timer.h"
#include "core/time/game_time_record.h"
#include "core/time/global_timer_script.h"
#include "core/time/server_time_check_controller.h"
#include "core/time/time_rules.h"
#include "engine/input/input.h"
#include "engine/scene/world.h"
#include "support/game_test.h"

namespace vantorel {
namespace {

struct TimeTest : GameTest {
    Object& object = world().scene().add("Clock");
    // A reference, so that an assignment turns the clock of the game under test.
    Date& device = game.clock.utc;

    // Time passes without frames, as on a sleeping device. Without the uptime this would look like
    // a clock set by hand.
    void sleep(Span time) {
        device = device + time;
        game.clock.uptime += time.totalSeconds();
    }
};

// ---- the game's clock

TEST_F(TimeTest, OnlyTheNetworkTurnsTheGamesClock) {
    object.add<ServerTimeCheckController>();
    device = Date::of(2026, 12, 24, 10);
    EXPECT_EQ(GameUtilities::Now(), device);
    game.step(0);

    platform().automaticTime = false;
    // The three days are ignored: time goes on from the last automatic one by uptime, first the 30
    // seconds and then the two hours of sleep.
    device = device + Span::days(3);
    game.step(30);
    EXPECT_EQ(GameUtilities::Now(), Date::of(2026, 12, 24, 10, 0, 30));
    sleep(Span::hours(2));
    EXPECT_EQ(GameUtilities::Now(), Date::of(2026, 12, 24, 12, 0, 30));

    // The device is followed again at once, with the three days it was moved.
    platform().automaticTime = true;
    EXPECT_EQ(GameUtilities::Now(), device);
}

TEST_F(TimeTest, ADeviceSetByHandLearnsTheTimeFromTheServer) {
    state<Identity>().start("key");
    platform().automaticTime = false;
    auto& clock = object.add<ServerTimeCheckController>();
    device = Date::of(2026, 12, 24, 10);
    steps(1);
    // With neither automatic time nor an answer from the server, the device's time is what
    // remains.
    EXPECT_EQ(GameUtilities::Now(), device);
    EXPECT_FALSE(clock.IsServerTimeFetchSuccess);

    state<FirebaseCommonInitilizer>().InitializeFirebase();
    steps(1);
    ASSERT_TRUE(clock.IsServerTimeFetchSuccess);
    const Date right = GameUtilities::Now();
    // The limit is seven hours, 420 minutes, in both directions. Each row sets the device from the
    // right time, so the rows don't add up, and Now keeps the server's time in all of them.
    for (auto [minutes, mismatch] : {std::pair{419, false}, {420, true}, {-419, false}, {-420, true}}) {
        device = right + Span::minutes(minutes);
        EXPECT_EQ(clock.CheckTimeMisMatched(), mismatch) << minutes;
        EXPECT_EQ(GameUtilities::Now(), right);
    }
}

TEST_F(TimeTest, AStampIsOfTheCurrentDayWeekOrMonth) {
    const Date wednesday = Date::of(2026, 12, 30, 10), sunday = Date::of(2026, 12, 20, 10);
    struct Case {
        bool (*isCurrent)(int64_t, Date);
        Date now, stamp;
        bool same;
    };
    // Weeks run from Monday to Sunday: for Wednesday the 30th, the 28th belongs and the 27th
    // doesn't, while January 3 does across the year's end. A stamp later than now counts if it
    // lies in the period. An empty one belongs to none, even when now is in January of the year 1.
    for (const Case& c : {
             Case{isCurrentWeek, wednesday, Date::of(2026, 12, 28), true},
             Case{isCurrentWeek, wednesday, Date::of(2026, 12, 27, 23, 59, 59), false},
             Case{isCurrentWeek, wednesday, Date::of(2027, 1, 3, 23), true},
             Case{isCurrentWeek, sunday, Date::of(2026, 12, 13), false},
             Case{isCurrentWeek, sunday, Date::of(2026, 12, 20, 9), true},
             Case{isCurrentWeek, sunday, Date::of(2026, 12, 21, 1), false},
             Case{isCurrentWeek, wednesday, {}, false},
             Case{isCurrentMonth, wednesday, Date::of(2026, 12, 1), true},
             Case{isCurrentMonth, wednesday, Date::of(2025, 12, 30), false},
             Case{isCurrentMonth, Date::of(1, 1, 2), {}, false},
             Case{isCurrentDay, wednesday, Date::of(2026, 12, 30, 23, 59), true},
             Case{isCurrentDay, wednesday, Date::of(2025, 12, 30, 10), false},
         })
        EXPECT_EQ(c.isCurrent(c.stamp.ticks, c.now), c.same) << c.stamp.text() << " at " << c.now.text();
}

// ---- countdowns

struct Countdown {
    BaseTimer timer;
    std::string calls;
    // The listeners hold this, so a Countdown has to stay where it was built.
    Countdown(Component& host, Span length) : timer(host, length) {
        timer.TimeUpdate.listen([this](const std::string& left) { calls += left + ", "; });
        timer.TimerOver.listen([this] { calls += "over"; });
    }
};

TEST_F(TimeTest, ACountdownTicksToItsEndAndThroughSleep) {
    auto& host = object.add<ServerTimeCheckController>();
    // A negative length makes a timer that neither ticks nor ends.
    Countdown three(host, Span::seconds(3)), hour(host, Span::hours(1)), never(host, Span::seconds(-1));
    // Countdowns go on while the game's clock is held.
    game.clock.holds.take(object);
    steps(3.5);
    // The end comes one tick after 00m 00s, in the fourth second.
    EXPECT_EQ(three.calls, "00m 02s, 00m 01s, 00m 00s, ");
    steps(1);
    EXPECT_EQ(three.calls, "00m 02s, 00m 01s, 00m 00s, over");

    sleep(Span::minutes(30));
    hour.calls.clear();
    steps(1);
    // Five ticks and the 30 minutes of sleep are gone: 60m 00s less 30m 05s.
    EXPECT_EQ(hour.calls, "29m 55s, ");
    steps(300);
    EXPECT_EQ(hour.timer.GetRemainingTimeString(), "24m 55s") << "late frames don't add up";
    // Far past its end the timer still shows 00m 00s once, and no negative time, before it is
    // over.
    sleep(Span::days(1));
    hour.calls.clear();
    steps(3);
    EXPECT_EQ(hour.calls, "00m 00s, over");
    EXPECT_EQ(never.calls, "");
}

TEST_F(TimeTest, ACountdownMayEndItselfInItsOwnCalls) {
    auto& host = object.add<ServerTimeCheckController>();
    auto ticking = std::make_unique<BaseTimer>(host, Span::seconds(5)),
         over = std::make_unique<BaseTimer>(host, Span{});
    // Both listeners destroy the timer that is calling them, so BaseTimer mustn't touch its own
    // members after such a call.
    ticking->TimeUpdate.listen([&](const std::string&) { ticking.reset(); });
    over->TimerOver.listen([&] { over.reset(); });
    steps(3);
    EXPECT_FALSE(ticking || over);
}

TEST_F(TimeTest, RemainingTimeIsShownInItsTwoLargestUnits) {
    // Smaller units are cut off, not rounded: a day less one second is 23h 59m.
    for (auto [left, text] : {
             std::pair{Span::days(2) + Span::hours(5), "02d 05h"},
             {Span::days(1), "01d 00h"},
             {Span::days(1) - Span::seconds(1), "23h 59m"},
             {Span::minutes(60), "01h 00m"},
             {Span::minutes(60) - Span::seconds(1), "59m 59s"},
         })
        EXPECT_EQ(BaseTimer::text(left), text);
}

TEST_F(TimeTest, StoredCountdownsEndWithTheirTimeOrWhenTheClockGoesBackADay) {
    const Date start = device = Date::of(2026, 12, 24, 10);
    EXPECT_TRUE(GlobalTimerScript::GetTimer("Spin").expired);
    // The length is in minutes: 62.05 are 62 * 60 + 3 = 3723 seconds.
    GlobalTimerScript::SetTimer("Spin", 62.05);
    EXPECT_EQ(GlobalTimerScript::GetTimer("Spin").text, "02:03 ");
    EXPECT_EQ(GlobalTimerScript::GetTimer("Spin").left, Span::seconds(3723));
    EXPECT_EQ(GlobalTimerScript::GetStartDateTime("Spin"), start.ticks);

    device = start - Span::hours(1);
    EXPECT_FALSE(GlobalTimerScript::GetTimer("Spin").expired) << "the same day";
    device = start + Span::seconds(3722);
    EXPECT_FALSE(GlobalTimerScript::GetTimer("Spin").expired);
    // Exactly at its end the countdown is expired, but its entry stays in the save.
    device = start + Span::seconds(3723);
    EXPECT_TRUE(GlobalTimerScript::GetTimer("Spin").expired);

    device = start - Span::days(1);
    EXPECT_EQ(GlobalTimerScript::GetRemainningTime("Spin"), Span{});
    EXPECT_TRUE(SPrefs::HasKey("Spin"));
    // With the clock a day back, GetTimer deletes the entry, where GetRemainningTime just gave
    // zero.
    EXPECT_TRUE(GlobalTimerScript::GetTimer("Spin").expired);
    EXPECT_FALSE(SPrefs::HasKey("Spin"));

    // Text that can't be read as a time is removed by GetRemainningTime too.
    SPrefs::SetString("Spin", "tomorrow");
    EXPECT_EQ(GlobalTimerScript::GetRemainningTime("Spin"), Span{});
    EXPECT_FALSE(SPrefs::HasKey("Spin"));

    // At midnight the whole day lies ahead, so the result is 24 hours and not 0.
    device = Date::of(2026, 12, 24);
    EXPECT_EQ(GlobalTimerScript::GetTimer24(), Span::hours(24));
}

// ---- play times

TEST_F(TimeTest, SecondsCountWhileThePlayerIsThere) {
    object.add<PlayTimeWatch>();
    const auto& record = state<GameTimeRecord>();
    steps(60);
    // Without a touch the count stops after about 20 of the 60 seconds.
    EXPECT_NEAR(record.TimeSinceStart, 20, 1) << "nobody touches the screen";

    state<Input>().press(0, {});
    steps(1);
    game.clock.holds.take(object);
    steps(60);
    // The 20 seconds from before, one with the finger down and 60 with the clock held.
    EXPECT_NEAR(record.TimeSinceStart, 81, 2) << "a paused level isn't left";
    EXPECT_EQ(SPrefs::GetInt("LastPlayTimeKey"), 1);

    // Moving playTimeUnlockTime up to the present count takes LastPlayTimeKey from 1 back to 0
    // within a second.
    state<GameTimeRecord>().playTimeUnlockTime = record.TimeSinceStart;
    steps(1);
    EXPECT_EQ(SPrefs::GetInt("LastPlayTimeKey"), 0);
    // DeleteData has to empty the record in memory as well, not just its stored values.
    MyDB::DeleteData();
    EXPECT_EQ(record.TimeSinceStart, 0);
}

TEST_F(TimeTest, RivalsKeepThePaceOfTheLastTenLevels) {
    object.add<PlayTimeWatch>();
    auto& record = state<GameTimeRecord>();
    record.SetUserPlayedTime(250.9f);
    EXPECT_EQ(GlobalVariable::BotScoreIncreaseBaseTimer(), 250) << "so long that the longest step applies";
    record.SetUserPlayedTime(10.9f);
    // The pace is the average, cut to whole seconds: 10 and 11 make 10.5, which gives 10.
    record.SetUserPlayedTime(11);
    EXPECT_EQ(GlobalVariable::BotScoreIncreaseBaseTimer(), 10);
    for (int level = 3; level <= 11; level++) record.SetUserPlayedTime(30);
    // The list is a ring of ten. The 250.9 didn't move it on; 10, 11 and eight times 30 fill it,
    // the ninth 30 replaces the 10 and this 240 the 11, so NextStep is 2.
    record.SetUserPlayedTime(240.9f);  // whole seconds count, and 240 is the most
    EXPECT_EQ(SPrefs::GetString("UserProgress_Key"),
              R"({"NextStep":2,"list":[30.0,240.0,30.0,30.0,30.0,30.0,30.0,30.0,30.0,30.0]})");
    EXPECT_EQ(GameTimeRecord::GetUserMinLevelPlayedTime(), 10);
    EXPECT_EQ(GameTimeRecord::GetUserMaxLevelPlayedTime(), 250);

    // Empties the memory, so the pace has to come from the stored list: nine times 30 and 240 make
    // 510, and a tenth of that is 51.
    record = {};
    EXPECT_EQ(GlobalVariable::BotScoreIncreaseBaseTimer(), 51) << "read from the save";
}

}  // namespace
}  // namespace vantorel
