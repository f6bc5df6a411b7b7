/*
 * Runs a countdown by moving the game's clock, and compares its label and the number of times it
 * ended. ArmTimer() sets the length, which later SetTimer() calls use again, and RunTimer() shows
 * what is left, so the tests call them in this order.
 */
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "support/game_test.h"
#include "ui/time/event_button_timer.h"

namespace vantorel {
namespace {

struct CountdownTest : GameTest {
    Object& object = world().scene().add("Hearts");
    Text& label = object.add<Text>();
    EventButtonTimer& timer = object.add<EventButtonTimer>();
    int completed = 0;
    CountdownTest() {
        timer.clockText = &label;
        timer.ActionToDoOnComplete.add([this] { completed++; });
    }
};

TEST_F(CountdownTest, ShowsTheStoredEndUntilItComes) {
    timer.ArmTimer(0, 150);
    timer.SetTimer();
    timer.RunTimer();
    EXPECT_EQ(label.text, "1h 40m") << "a longer one comes from a clock that was set back";
    steps(60);
    EXPECT_EQ(label.text, "1h 39m");
    EXPECT_EQ(timer.GetReminingTimeInMinute(), "99 min");

    game.clock.utc = Date::of(2026, 12, 24);  // ends are stored in whole seconds
    timer.ArmTimer(2);
    timer.SetTimer();
    timer.RunTimer();
    steps(1.5);
    // Half a second is left and counts as a whole one, so the label doesn't reach zero before the
    // end.
    EXPECT_EQ(label.text, "0m 1s");
    EXPECT_EQ(completed, 0);
    steps(2);
    EXPECT_EQ(completed, 1);
    EXPECT_TRUE(timer.IsTimerNull());

    game.clock.utc = Date::of(2026, 12, 24);
    MyDB::SaveRewardData(RewardType::InfiniteHeartTime, 5);
    EXPECT_EQ(label.text, "5m 0s") << "a reward starts it by itself";
    SPrefs::SetString("UnlimitedPlayTimeTimer", "soon");
    timer.RunTimer();
    // A stored end that is no date counts as over, so RunTimer() completes at once, without a
    // step.
    EXPECT_EQ(completed, 2);
}

TEST_F(CountdownTest, ItsEndMayBeginTheNextOne) {
    timer.ActionToDoOnComplete.add([this] {
        // The fixture's listener was added first, so `completed` already includes this end. Ends
        // come after 10, 20 and 30 seconds, and the third starts nothing new.
        if (completed == 3) return;
        timer.SetTimer();
        timer.RunTimer();
    });
    timer.ArmTimer(10);
    timer.SetTimer();
    timer.RunTimer();
    steps(25);
    EXPECT_EQ(completed, 2);
    EXPECT_FALSE(timer.IsTimerExpired());
    steps(10);
    EXPECT_EQ(completed, 3);
    EXPECT_TRUE(timer.IsTimerNull());
}

TEST_F(CountdownTest, ShowsTheRemainingTimeInItsFormat) {
    const Span long_ = Span::hours(30) + Span::minutes(5), short_ = Span::seconds(299);
    EXPECT_EQ(timer.GetFormatedDisplayString(long_), "1d 6h");
    EXPECT_EQ(timer.GetFormatedDisplayString(short_), "4m 59s");
    timer.SeperatorSign = ":";
    timer.showMS = true;
    EXPECT_EQ(timer.GetFormatedDisplayString(short_), "04:59");
    timer.showHMS = true;
    // showMS is still set, but showHMS wins, and the hours run past 24 instead of becoming days.
    EXPECT_EQ(timer.GetFormatedDisplayString(long_), "30:05:00");
}

}  // namespace
}  // namespace vantorel
