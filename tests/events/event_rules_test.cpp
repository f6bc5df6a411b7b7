// Tests the rules that several events share: runs, sequences, marked customers and the news.
#include "core/session/always_alive_script.h"
#include "core/session/static_game_variables.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/scene/world.h"
#include "events/framework/basic_events.h"
#include "events/framework/common_event_timer.h"
#include "events/framework/event_reports.h"
#include "events/framework/events_index_generator_on_customer.h"
#include "events/framework/sequence_event_controller.h"
#include "events/framework/sheet_targets.h"
#include "events/news/news_feed.h"
#include "leveldata/sheets/ab_testing_events_manager.h"
#include "support/game_test.h"

using namespace vantorel;

namespace {

// Gives the events a player who is far enough to meet them, at level 100 and truck 4, and a loaded
// calendar. The tests then move through time with itIs.
struct EventRules : GameTest {
    EventRules() {
        SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 100);
        SPrefs::SetInt(DBKeys::LastTruckUnlocked, 4);
        state<GameCalendar>().load("calendar");
    }
    void itIs(const char* date) {
        // The clock moves first so that both calls after it work with the new time. The parsed
        // date is dereferenced unchecked, so the text must be readable.
        game.clock.utc = *Date::parse(date);
        state<SequenceEventController>().CheckSequence();
        state<GameCalendar>().update();
    }
};

// Stands in for the analytics service and keeps the chosen parameters as "feature name value"
// lines. It holds a reference to the test's list, which must therefore outlive the last report.
struct SentReports : AnalyticsService {
    explicit SentReports(std::vector<std::string>& sent) : sent(sent) {}
    void GameEventsEvent(const std::string& feature, AnalyticsParameters event) override {
        for (const auto& [name, value] : event)
            if (name.starts_with("Event_") || name == "Playedlevel" || name == "Target" || name == "Coin")
                sent.push_back(feature + " " + name + " " + value);
    }
    std::vector<std::string>& sent;
};

}  // namespace

TEST_F(EventRules, ATruckEventRunsOnceInEachWindow) {
    // The three names are the save keys for the end, the running state and whether the player has
    // seen the event.
    CommonEventTimer flowers({"FlowersEnd", "FlowersRun", "FlowersSeen"}, state<GameCalendar>().row("ColorEvent"));
    itIs("2026-12-31");
    EXPECT_FALSE(flowers.StartThisEvent(4)) << "a run outside the window would end at once";
    itIs("2027-01-05 10:00");
    EXPECT_FALSE(flowers.StartThisEvent(1)) << "it needs a later truck";
    EXPECT_TRUE(flowers.StartThisEvent(4));
    EXPECT_EQ(SPrefs::GetString("FlowersRun"), "Yes");
    // From 5 January 10:00 it is 2 days and 14 hours to midnight at the start of 8 January, the
    // moment at which the checks below expect the event to be over.
    EXPECT_EQ(flowers.timeLeft(), "2d 14h");
    EXPECT_TRUE(flowers.IsEventFreshUnlocked());
    flowers.EventOpenOnce();
    EXPECT_FALSE(flowers.IsEventFreshUnlocked());
    itIs("2027-01-07 23:59");
    EXPECT_FALSE(flowers.IsEventOver());
    itIs("2027-01-08");
    EXPECT_TRUE(flowers.IsEventOver());
    // Resetting also forgets that the event was opened, so the next run counts as freshly unlocked
    // again.
    flowers.TurnOffTimerAndReset();
    EXPECT_EQ(SPrefs::GetString("FlowersRun"), "No");
    EXPECT_TRUE(flowers.IsEventFreshUnlocked());
    itIs("2027-02-01");
    EXPECT_TRUE(flowers.StartThisEvent(4));
    // Ending the run early doesn't free the window: the used window is remembered across the
    // reset.
    flowers.TurnOffTimerAndReset();
    EXPECT_FALSE(flowers.StartThisEvent(4)) << "the window has had its run";
}

TEST_F(EventRules, EventsOfASequenceTakeTurns) {
    using enum Weekday;
    // The weekdays describe windows, not fixed dates for the events beside them. The running event
    // is the next one in turn, so FoodRush can fall on a weekend.
    state<SequenceEventController>().SequenceEventDays = {
        {0, "CarRace", Monday, Wednesday}, {1, "FoodRush", Thursday, Friday}, {2, "PickPlate", Saturday, Sunday}};
    struct Day {
        const char *date, *running;
    };
    // No check happens on 14 or 15 January, so that window uses up no turn. After CarRace on the
    // 13th, Saturday the 16th therefore goes to FoodRush, and PickPlate follows on Monday the
    // 18th.
    for (const Day& day :
         {Day{"2027-01-05", "CarRace"},  // a window's middle day doesn't advance
          Day{"2027-01-06", "CarRace"}, Day{"2027-01-07", "FoodRush"},
          Day{"2027-01-10", "PickPlate"},  // a Sunday cuts its window
          Day{"2027-01-11", "CarRace"}, Day{"2027-01-13", "CarRace"}, Day{"2027-01-16", "FoodRush"},
          Day{"2027-01-17", "FoodRush"}, Day{"2027-01-18", "PickPlate"}, Day{"2027-01-19", "PickPlate"}}) {
        itIs(day.date);
        std::string running;
        // The IDs of all running events are joined, so two overlapping windows would fail the
        // comparison as well as none.
        for (const char* id : {"CarRace", "FoodRush", "PickPlate"})
            if (windowAround(state<GameCalendar>().row(id), game.clock.utc)) running += id;
        EXPECT_EQ(running, day.running) << day.date;
    }
}

TEST_F(EventRules, CustomersBringSomethingForRunningEvents) {
    auto& player = world().kept().add("Player").add<AlwaysAliveScript>();
    auto& icons = state<EventsIndexGeneratorOnCustomer>();
    bool groceries = false;
    // Without isForAll an event gets a single item in a level, as the flower count shows.
    icons.add({.event = "ColorEvent", .isRunning = [] { return true; }, .pictures = {"icon_flower"}});
    icons.add({.event = "Grocery",
               .isRunning = [&] { return groceries; },
               .pictures = {"food_tomato", "icon_dish"},
               .isForAll = true});
    auto& customer = world().scene().add("Customer").add<CustomerMaster>();
    customer.FoodItemContainer = &customer.object().add("Order");
    const auto flowers = [&] { return icons.collected("ColorEvent").at(0); };
    const auto foods = [&] {
        const std::vector<int> counts = icons.collected("Grocery");
        // There is one count for each picture. Which of the two a customer brings isn't fixed
        // here, so the test compares their sum.
        return counts.at(0) + counts.at(1);
    };
    const auto play = [&](int count) {
        // Starting a level clears the counts; otherwise the flowers would add up over the twenty
        // levels and the check for exactly 1 would fail.
        icons.levelStarts();
        for (int i = 0; i < count; i++) {
            icons.EventsSetup(customer, i, count);
            // Runs after the last customer is set up but before they are served, so the flower
            // must have come from an earlier one. With a single customer there is no earlier one,
            // hence the count > 1.
            if (i == count - 1 && count > 1) EXPECT_EQ(flowers(), 1) << "the last customer has none";
            icons.customerServed(customer);
            // Serving the same customer a second time must not count their item twice.
            icons.customerServed(customer);
        }
    };
    for (int level = 0; level < 20; level++) play(6);
    EXPECT_EQ(foods(), 0);
    // With one customer in the level, the flower has to go to that customer.
    play(1);
    EXPECT_EQ(flowers(), 1);
    groceries = true;
    play(6);
    // Six customers bring five foods and one flower, which adds up to one item for each customer.
    EXPECT_EQ(foods(), 5);
    EXPECT_TRUE(icons.running());
    // The flags are set one at a time and cleared again, so each one alone must stop the
    // collecting.
    for (bool* other : {&player.IsExtraShiftLevel, &player.IsBuildEvent, &state<StaticGameVariables>().BonusLevelOn}) {
        *other = true;
        // A level with one customer avoids the flower check inside play, which would expect 1
        // here.
        play(1);
        EXPECT_EQ(flowers() + foods(), 0) << "such a level earns nothing";
        EXPECT_FALSE(icons.running());
        *other = false;
    }
}

TEST_F(EventRules, TheNewsListWhatRunsAndWhatCanBeCollected) {
    auto& feed = state<NewsFeed>();
    bool prize = false;
    feed.add({.EventName = "A", .checkIsActiveEvent = [] { return true; }, .checkEventClaim = [&] { return prize; }});
    // A second entry under the same name must not list A twice, and its missing claim check must
    // not hide the prize of the first.
    feed.add({.EventName = "A", .checkIsActiveEvent = [] { return true; }});
    feed.add({.EventName = "B", .checkIsActiveEvent = []() -> bool { throw std::runtime_error("no"); }});
    feed.add({.EventName = "C", .checkIsActiveEvent = [] { return true; }, .IsSetFirst = true});
    // B's check throws. The error is logged and B is left out, while the other entries are still
    // listed.
    expectedErrors = 1;
    const auto news = feed.news();
    ASSERT_EQ(news.size(), 2u);
    // C was added last but asks to be first.
    EXPECT_EQ(news[0].EventName, "C");
    EXPECT_TRUE(feed.rewards().empty());
    prize = true;
    EXPECT_EQ(feed.rewards().size(), 1u);
}

TEST_F(EventRules, AFeatureIsReportedOnceInEachPeriod) {
    std::vector<std::string> sent;
    provide<AnalyticsService>(std::make_unique<SentReports>(sent));
    const EventReports reports{.feature = "Party",
                               .start = {"PartyStart", ReportPeriod::Week},
                               .completion = {"PartyEnd"},
                               .startForgetsCompletion = true};
    const auto after = [&](const char* date, const auto& call) {
        // Clearing first means that the returned copy holds just what this call sent.
        sent.clear();
        itIs(date);
        call();
        return sent;
    };
    const auto start = [&] { reports.started({.Level = 7}); };
    const auto end = [&] { reports.completed({.Event_Complete_Level = 9}); };
    using Sent = std::vector<std::string>;
    const Sent started{"Party Event_Start 1", "Party Event_Start_Level 7"},
        completed{"Party Event_Complete 1", "Party Event_Complete_Level 9"};

    // 21 December 2026 is a Monday, so the 27th still belongs to the same week and the start stays
    // silent.
    EXPECT_EQ(after("2026-12-21", start), started);
    EXPECT_EQ(after("2026-12-27 23:59", start), Sent());
    EXPECT_EQ(after("2026-12-27 23:59", end), completed);
    EXPECT_EQ(after("2026-12-27 23:59", end), Sent());
    EXPECT_EQ(after("2026-12-28", start), started) << "a week begins on Monday";
    EXPECT_EQ(after("2026-12-28", end), completed);
    EXPECT_EQ(after("2027-12-28", end), completed) << "the same day of another year";
    // A saved date that can't be read must count as not reported, or the report would be blocked
    // for good.
    SPrefs::SetString("PartyEnd", "nonsense");
    EXPECT_EQ(after("2027-12-28", end), completed);

    // Payments report the played levels without resetting them. The completion reports them again
    // and then sets them to 0. The earlier completions had none to report and left the line out.
    SPrefs::SetInt("Party_Level", 4);
    const auto pay = [&] { reports.paid("Target_2", {{RewardType::Coin, 50}}); };
    EXPECT_EQ(after("2027-12-28", pay), (Sent{"Party Target Target_2", "Party Coin 50", "Party Playedlevel 4"}));
    after("2027-12-29", end);
    EXPECT_EQ(sent.back(), "Party Playedlevel 4");
    EXPECT_EQ(SPrefs::GetInt("Party_Level"), 0);
}

TEST_F(EventRules, ASheetReplacesTargetsAndRewards) {
    // The built-in chests set how many there are; a sheet can change their values but not add to
    // them.
    const std::vector<Milestone> builtIn{{50, {{RewardType::Coin, 1}}}, {300, {{RewardType::Coin, 2}}}};
    const auto supply = [](const char* rows) {
        state<ABTestingEventsManager>().supply("FoodRush", Data::fromJson(rows));
    };
    const auto chests = [&] {
        std::string all;
        for (const Milestone& chest : withSheet(EventCalenderName::FoodRush, builtIn))
            all += std::to_string(chest.threshold) + ":" + std::to_string(chest.rewards.at(0).Amount) + " ";
        return all;
    };
    EXPECT_EQ(chests(), "50:1 300:2 ");
    supply(R"([{"Rank":2,"Target":40,"RewardType":"Coin","RewardAmount":7}])");
    EXPECT_EQ(chests(), "40:1 300:7 ") << "targets go by the order of the rows, rewards by the rank";
    // The third row has no built-in chest and is dropped, so its target of 1 doesn't spoil the
    // rising order 9, 90.
    supply(R"([{"Rank":1,"Target":9,"RewardType":"Coin","RewardAmount":5},
               {"Rank":2,"Target":90,"RewardType":"Coin","RewardAmount":6},
               {"Rank":3,"Target":1,"RewardType":"Coin","RewardAmount":8}])");
    EXPECT_EQ(chests(), "9:5 90:6 ");
    // One fault rejects the whole sheet: a target of 0, a first target of 300 that isn't below the
    // second chest's 300, or an amount that is no number. The last one's valid target of 9 isn't
    // used either.
    for (const char* broken : {R"([{"Rank":1,"Target":0,"RewardType":"Coin","RewardAmount":5}])",
                               R"([{"Rank":1,"Target":300,"RewardType":"Coin","RewardAmount":5}])",
                               R"([{"Rank":1,"Target":9,"RewardType":"Coin","RewardAmount":"many"}])"}) {
        supply(broken);
        EXPECT_EQ(chests(), "50:1 300:2 ") << broken;
    }
}
