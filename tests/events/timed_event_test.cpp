// Tests the calendar's rows, the queue of new events, and when an event begins, ends and shows its button.
#include <limits>
#include <set>

#include "core/service.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "core/time/server_time_check_controller.h"
#include "engine/assets/asset_search.h"
#include "engine/platform/storage.h"
#include "engine/scene/world.h"
#include "events/framework/event_open_time_controller.h"
#include "events/framework/save_common_event_data.h"
#include "events/framework/timed_event.h"
#include "support/game_test.h"
#include "support/temp_folder.h"

using namespace vantorel;

namespace {

// Stands in for a real event and writes "+" for each begin and "-" for each end, so one string
// shows both the number and the order of the calls. The mark is written before the throw, so a
// failing end still shows up in the log.
struct Sample : TimedEvent {
    explicit Sample(const char* id) : TimedEvent(id) {}
    std::string log;
    bool prize = false, fails = false;
    std::string popup() const override { return "events/popup"; }
    bool hasPrize() const override { return prize; }
    void begun() override { log += "+"; }
    void ended() override {
        log += "-";
        if (fails) throw std::runtime_error("no");
    }
};

struct RaceRecord {
    int score = 0;
    RECORD(RaceRecord, score)
};

struct TimedEventTest : GameTest {
    // Level 100 keeps level locks out of the way, so a test that wants a locked event has to lower
    // it itself. The calendar is loaded here because the tests look up their rows in it.
    TimedEventTest() {
        SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 100);
        state<GameCalendar>().load("calendar");
    }
    // The clock is set first, because the calendar's update has to see the new date. The parsed
    // date is used unchecked, so the text must be valid: a day alone, or a day with hours and
    // minutes, or with seconds too.
    void itIs(const char* date) {
        game.clock.utc = *Date::parse(date);
        state<GameCalendar>().update();
    }
};

}  // namespace

TEST_F(TimedEventTest, APassAlwaysRunsAndNoLineHasTwoEvents) {
    std::map<std::string, int> days;
    // Seven full years, with the last day being 31 December 2032, so the leap days of 2028 and
    // 2032 are covered.
    for (Date day = Date::of(2026, 1, 1); day < Date::of(2033, 1, 1); day = day + Span::days(1)) {
        std::set<std::string> running;
        for (const CalendarRow& row : state<GameCalendar>().rows()) {
            // Rows without a line may overlap others, so they don't take part in this check.
            if (row.line.empty() || !windowAround(row, day)) continue;
            // The insertion fails if another row of the same line already runs on this day, and
            // the message then names the line and the date.
            EXPECT_TRUE(running.insert(row.line).second) << row.line << " on " << day.text();
            days[row.id]++;
        }
        // Challenges run from Wednesday to Sunday. On the other two days their absence is checked
        // just as strictly.
        const bool hasChallenge = day.weekday() != Weekday::Monday && day.weekday() != Weekday::Tuesday;
        EXPECT_EQ(running.contains("challenge"), hasChallenge) << day.text();
        for (const char* line : {"pass", "race", "collection", "harvest", "hunt", "build-up"})
            EXPECT_TRUE(running.contains(line)) << line << " on " << day.text();
    }
    EXPECT_EQ(state<GameCalendar>().row("LavaQuest").key, "Lava Quest");
    EXPECT_EQ(state<EventCalendars>().find(EventCalenderName::VaruDelivery)->UnlockedAt, 12);
}

TEST_F(TimedEventTest, AMalformedRowIsReportedAndSkipped) {
    const TempFolder files;
    writeFile(files.path / "data/broken.xml", R"(<calendar>
        <event id="Good" StartDay="Monday" EndDay="Tuesday"/>
        <event id="Backwards" StartDay="Friday" EndDay="Tuesday"/>
        <event id="Typo" StartDayy="Friday"/>
        <event id="Good"/>
        <event timerType="None"/>
        <event id="AlsoGood" timerType="None"/></calendar>)");
    state<AssetSearch>().mount("broken", {files.path, {}});
    const size_t before = state<GameCalendar>().rows().size();
    // The four errors are the end before the start, the unknown attribute, the second "Good" and
    // the row without an id. The first "Good" and "AlsoGood" remain, which gives the two new rows.
    // Loading adds to the rows that are already there, hence the comparison with the count from
    // before.
    expectedErrors = 4;
    state<GameCalendar>().load("broken");
    EXPECT_EQ(state<GameCalendar>().rows().size(), before + 2);
    EXPECT_TRUE(state<GameCalendar>().find("AlsoGood"));
}

TEST_F(TimedEventTest, AnEventBeginsAndEndsOnceForEachWindow) {
    Sample race("CarRace");  // Wednesday and Thursday
    struct Step {
        const char *date, *log;
    };
    // The log grows over the steps, as the same event lives through all of them. The window lasts
    // until the end of Thursday, so one second before midnight nothing has ended yet. Between 27
    // January and 18 February no check takes place, and the late one still ends the old run before
    // it begins the new one.
    for (const Step& step :
         {Step{"2026-12-29", ""}, Step{"2026-12-30", "+"}, Step{"2026-12-31 23:59:59", "+"}, Step{"2027-01-01", "+-"},
          Step{"2027-01-04", "+-"}, Step{"2027-01-27 12:00", "+-+"}, Step{"2027-02-18", "+-+-+"}}) {
        itIs(step.date);
        race.checkWindow();
        // The second check on the same date must add nothing to the log.
        race.checkWindow();
        EXPECT_EQ(race.log, step.log) << step.date;
    }
    // On 1 March, a Monday, no window is open, so the run from February ends. Its handler throws,
    // which is reported once, and the second check doesn't call it again.
    race.fails = true;
    expectedErrors = 1;
    itIs("2027-03-01");
    race.checkWindow();
    race.checkWindow();
    EXPECT_EQ(race.log, "+-+-+-");
}

TEST_F(TimedEventTest, AWindowThatIsStillToComeIsOver) {
    auto& clock = world().scene().add("Clock").add<ServerTimeCheckController>();
    Sample race("CarRace");
    // This begins a run whose window ends in March 2027. Seen from December 2026, that stored end
    // belongs to a window later than the present one.
    itIs("2027-03-10");  // the clock is ahead
    race.checkWindow();
    itIs("2026-12-30");
    race.checkWindow();
    EXPECT_EQ(race.log, "+") << "without the server, today's date may be the wrong one";
    // Once the date is confirmed, the run from the future ends and the one of 30 December begins.
    // The repeated check shows that this happens only once.
    clock.IsDateConfirmed = true;
    race.checkWindow();
    race.checkWindow();
    EXPECT_EQ(race.log, "+-+");
    // With the largest possible number as the stored end, a single check both ends the old run and
    // begins the present one.
    SPrefs::SetString("EventWindowEndCarRaceEvent", std::to_string(std::numeric_limits<int64_t>::max()));
    race.checkWindow();
    EXPECT_EQ(race.log, "+-+-+") << "a damaged save may hold anything";
}

TEST_F(TimedEventTest, AButtonStaysForARunOrAPrize) {
    Sample race("CarRace");
    itIs("2026-12-31");
    EXPECT_TRUE(race.isShown());
    // At midnight on Thursday the window has exactly one day left.
    EXPECT_EQ(race.timeLeft(), "01d 00h");
    itIs("2027-01-01");
    EXPECT_FALSE(race.isShown());
    race.prize = true;
    EXPECT_TRUE(race.isShown());
    EXPECT_FALSE(race.isGoingOn()) << "the news list only its prize";
    EXPECT_EQ(race.timeLeft(), "Finished");
    // The lock goes before the prize: the prize is still there, but at this level the button
    // disappears and its text changes.
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 51);
    EXPECT_FALSE(race.isShown());
    EXPECT_EQ(race.timeLeft(), "Locked");
}

TEST_F(TimedEventTest, NewEventsAppearOneAtATime) {
    provide<EventActivation>(std::make_unique<EventOpenTimeController>());
    auto& queue = service<EventActivation>();
    itIs("2026-12-30 10:00");
    // Offers all four events first and only then asks which of them run, so the answer shows the
    // state after the whole round. The letters follow the order of the list, not the order of
    // arrival: in "CBC" the first C is the pass and the second the race.
    const auto arrive = [&] {
        std::string running;
        for (const char* id : {"CookPass", "BoosterRush", "CarRace", "Dice"}) {
            const CalendarRow& row = state<GameCalendar>().row(id);
            queue.AddActiveEvent(row.key);
        }
        for (const char* id : {"CookPass", "BoosterRush", "CarRace", "Dice"})
            if (CheckEventActivateDeActivate::IsEventUnlockedAndActive(state<GameCalendar>().row(id).key))
                running += id[0];
        return running;
    };
    steps(.1);
    EXPECT_EQ(arrive(), "C") << "the pass doesn't wait, but takes the first turn";
    // Asking again at once brings no further event, so it is time that opens the next turn, not
    // the number of calls.
    EXPECT_EQ(arrive(), "C");
    steps(31);
    EXPECT_EQ(arrive(), "CB");
    steps(31);
    EXPECT_EQ(arrive(), "CBC");

    // A restart in the same week keeps them, and in the next week only those of the month. It also keeps those of
    // events whose calendar is not loaded yet.
    queue.release("DonutParty");
    // A new controller stands for a restart: it knows only what the old one has stored.
    provide<EventActivation>(std::make_unique<EventOpenTimeController>());
    EXPECT_TRUE(service<EventActivation>().IsEventActivated("BoosterRushEvent"));
    itIs("2027-01-04");
    provide<EventActivation>(std::make_unique<EventOpenTimeController>());
    EXPECT_FALSE(service<EventActivation>().IsEventActivated("BoosterRushEvent"));
    EXPECT_TRUE(service<EventActivation>().IsEventActivated("DonutParty"));
    // Stored text that can't be parsed counts as an empty list, so the pass is no longer activated
    // either.
    SPrefs::plainPreferences().set("ActivatedEventKey", "{");
    provide<EventActivation>(std::make_unique<EventOpenTimeController>());
    EXPECT_FALSE(service<EventActivation>().IsEventActivated("CookPassEvent"));
}

TEST_F(TimedEventTest, ARecordIsStoredAsJson) {
    SaveCommonEventData::SaveData("RaceRecord", RaceRecord{7});
    EXPECT_EQ(SPrefs::GetString("RaceRecord"), R"({"score":7})");
    EXPECT_EQ(SaveCommonEventData::GetData<RaceRecord>("RaceRecord").score, 7);
    // Damaged text yields a record with its default score of 0 and one reported error. Afterwards
    // the key counts as having no data.
    SPrefs::SetString("RaceRecord", "{");
    expectedErrors = 1;
    EXPECT_EQ(SaveCommonEventData::GetData<RaceRecord>("RaceRecord").score, 0);
    EXPECT_FALSE(SaveCommonEventData::HasData("RaceRecord"));
    // A key of nothing but blanks is refused without an error, and nothing is stored.
    SaveCommonEventData::SaveData(" ", RaceRecord{7});
    EXPECT_FALSE(SPrefs::HasKey(" "));
}
