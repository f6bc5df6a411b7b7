/*
 * Drives the game by scripts or calls the event functions directly, then compares the events in
 * the analytics file and the counters in the save with exact expected text. Events are written on
 * the thread pool, so the fixture drains the pool before it reads the file. Taking the events also
 * removes the file, which lets one test compare several stretches of play in turn. Expected events
 * are whole strings, so a new, renamed or reordered parameter has to be changed here too.
 */
#include <fstream>

#include "ads_analytics/ads/ad_network.h"
#include "ads_analytics/analytics/analytics_events.h"
#include "ads_analytics/analytics/analytics_log.h"
#include "ads_analytics/analytics/analytics_records.h"
#include "ads_analytics/analytics/byte_brew_events.h"
#include "ads_analytics/analytics/byte_brew_handler.h"
#include "ads_analytics/analytics/play_time_buckets.h"
#include "ads_analytics/analytics/start_analytics.h"
#include "ads_analytics/analytics/user_session_progress.h"
#include "core/game_utilities.h"
#include "core/platform.h"
#include "core/session/always_alive_script.h"
#include "core/session/player_state.h"
#include "engine/base/thread_pool.h"
#include "engine/platform/storage.h"
#include "engine/script/script.h"
#include "events/framework/event_reports.h"
#include "leveldata/sheets/event_calender.h"
#include "playtest/disk_calls.h"
#include "rewards/claim.h"
#include "support/full_disk.h"
#include "support/whole_game_test.h"

using namespace vantorel;

namespace {

using Lines = std::vector<std::string>;

/// Returns a 0 for each booster, such as "BE_AutoServe:0,BE_InstaCook:0,".
std::string noBoosters(const std::string& prefix) {
    // Each entry keeps its comma, so the result can stand directly before a further key. The names
    // are in the order in which the events list them.
    std::string zeros;
    for (const char* name : {"AutoServe", "InstaCook", "BurnProof", "DoubleCoin", "InstaServe", "MagicDish", "Candy",
                             "AddCustomer", "AddTime", "ExtraChance"})
        zeros += prefix + name + ":0,";
    return zeros;
}

/// Always has a rewarded ad, which pays at once.
class GenerousAds : public AdsService {
    bool IsRewardedVideoAdReady() const override { return true; }
    void WatchAdToGetReward(Ref<IAdRewardProvider> provider, std::function<void(bool)> started, WatchAdTypes) override {
        // Both calls happen before WatchAdToGetReward returns, so a script can tap on without
        // waiting for an ad. The check is needed because calling an empty std::function throws.
        if (started) started(true);
        provider->GiveAdWatchReward();
    }
};

struct Analytics : WholeGameTest {
    // Built from the base class's game, which is constructed before this member.
    const std::filesystem::path file = game.options.data / AnalyticsLog::FileName;

    Lines lines() const {
        // Without this, events still queued on the pool would be missing from the result. A file
        // that does not exist gives no lines, not an error.
        state<ThreadPool>().finish();
        Lines all;
        std::ifstream stream(file);
        for (std::string line; std::getline(stream, line);) all.push_back(line);
        return all;
    }
    /// Empties the file and returns its events in the form "Name Key:Value,Key:Value".
    Lines takeEvents() const {
        Lines events;
        for (const std::string& line : lines()) {
            // The search starts at 1 to skip the brace that opens the line, and so finds the one
            // that opens the parameters. The length then leaves out the two closing braces: a line
            // that ends in "parameters":{"A":"1"}} gives "A":"1", and without its quotes A:1.
            const size_t begin = line.find('{', 1) + 1;
            std::string parameters = line.substr(begin, line.size() - begin - 2);
            std::erase(parameters, '"');
            events.push_back(Data::fromJson(line)["name"].text() + " " + parameters);
        }
        // The next call then sees only later events. Removing a file that is not there does no
        // harm.
        std::filesystem::remove(file);
        return events;
    }
    /// Leaves out the features that report their start as soon as the player reaches the map.
    Lines takeLevelEvents() const {
        Lines events = takeEvents();
        // The commas on both sides keep a value such as 10, or a longer key with the same ending,
        // from matching.
        std::erase_if(events,
                      [](const std::string& event) { return event.find(",Event_Start:1,") != std::string::npos; });
        return events;
    }
    static bool play(const std::string& script) { return Script("script", script).run(1) == Script::End::Done; }
    static int sent(const std::string& name) { return state<AnalyticsLog>().count(name); }
};

// Each case stores the events with full consent, narrows the consent, deletes, and stores again.
// An event that stays allowed is therefore expected twice, once from before the deletion and once
// from after it, and a refused one not at all.
TEST_F(Analytics, WhatThePlayerRefusesIsDeletedAndNoLongerStored) {
    const auto store = [] {
        AnalyticsEvents::LogEvent_LevelEntry(2, 7, 1);
        ByteBrewEvents::WatchAdEvent({});
        ByteBrewEvents::WatchAdTrackEvent(AdType::Banner, "Map", "unit", AdProvider::Admob);
    };
    const std::string level = "LevelProgression Truck:02,Level:007,SubLevel:1,Strted:1";
    // The space at the end stays because takeEvents puts one after the name even when there are no
    // parameters.
    const std::string request = "WatchAds ",
                      ad = "AdImpression AdType:Banner,Provider:Admob,AdUnit:unit,Location:Map,Revenue:0";
    for (const auto& [allowed, kept] : {std::pair(Consent{.adStorage = true}, Lines{request, ad, request, ad}),
                                        {Consent{.analyticsStorage = true}, Lines{level, level}},
                                        {Consent{}, Lines{}},
                                        {Consent::all(), Lines{level, request, ad, level, request, ad}}}) {
        // The case before left its own choice behind, so full consent has to be set again.
        SPrefs::plainPreferences().set("AdConsentChoice", toJson(Consent::all()));
        store();
        SPrefs::plainPreferences().set("AdConsentChoice", toJson(allowed));
        deleteRefusedAnalytics();
        store();
        EXPECT_EQ(takeEvents(), kept) << toJson(allowed);
        // Entering a level also counts it for the day, and that counter in the save follows the
        // consent for analytics, not the one for ads.
        EXPECT_EQ(UserSessionProgress::GetPerDayKeys().empty(), !allowed.analyticsStorage) << toJson(allowed);
    }
}

// Besides the file, the save holds totals, attempts and times that exist for the events. They must
// go when consent is withdrawn, and playing on must not bring them back.
TEST_F(Analytics, TheSaveHasNothingForEventsThatThePlayerRefuses) {
    skipFirstStart();
    ASSERT_TRUE(boot());
    const EventReports reports{.feature = "Dice Event", .start = {"DiceStartTime"}, .completion = {}};
    const auto winLevel = [&] {
        EXPECT_TRUE(play("level 7 2\nwait 4.5\nwin\nuntil LevelComplete/Panel/Buttons/Next"));
        MyDB::SaveRewardData(RewardType::Coin, 5);
        reports.started();
    };
    const auto stored = [] {
        Lines keys{"Coin_Earn",         "CoinBalance",      "CoinSP_BE_New",
                   "Mystery Box_Level", "LevelAttempt_7_2", "DiceStartTime"};
        // Keeps the names that the save has, in the order above, so the result can be compared as
        // a list.
        std::erase_if(keys, [](const std::string& key) { return !SPrefs::HasKey(key); });
        return keys;
    };
    winLevel();
    EXPECT_EQ(stored().size(), 6);
    SPrefs::plainPreferences().set("AdConsentChoice", toJson(Consent{}));
    deleteRefusedAnalytics();
    EXPECT_EQ(stored(), Lines{"DiceStartTime"}) << "the event deletes it itself";
    winLevel();
    // The second started() ran without consent, and it is what removed DiceStartTime.
    EXPECT_EQ(stored(), Lines());
}

// Plays a win with doubled coins, a loss after one extra chance, and an upgrade. The three parts
// build on each other: the 900 coins left by the win, less the price of 110, are the 790 that the
// upgrade reports.
TEST_F(Analytics, AWinAFailureAndAnUpgradeWriteTheseEvents) {
    skipFirstStart();
    ASSERT_TRUE(boot());
    provide<AdsService>(std::make_unique<GenerousAds>());
    ASSERT_TRUE(play("set NewTruckPunjab Done\nlevel 7 2\nwait 4.5"));
    // The win reports this as InApp:2. It is back at 0 afterwards, so the failures below expect
    // InApp:0.
    AlwaysAliveScript::instance->InAppPurchaseCounter = 2;
    // LevelWin must not be sent while the panel is still open, because it also carries what the ad
    // paid: Ads_DoubleCoin:50 is known only after the tap on Double.
    ASSERT_TRUE(play(R"(win
until LevelComplete/Panel/Buttons/Next
tap LevelComplete/Panel/Buttons/Double
expect sent:LevelWin = 0
tap LevelComplete/Panel/Buttons/Next
until Hud/Play 15
until no Loader/Screen)"));
    // Written out because the B_ keys cover seven boosters, while noBoosters lists ten.
    const std::string noBoostersOrCombos =
        "B_AutoServe:0,B_InstaCook:0,B_BurnProof:0,B_DoubleCoin:0,B_InstaServe:0,"
        "B_MagicDish:0,B_Candy:0,ComboCoins:0,Combo3:0,Combo4:0,Combo5:0,";
    const std::string win =
        "LevelWin Truck:1,Level:7,SubLevel:2,T1_MC:TIME,T2_MT:LIKES,T3_ST:NO_CONSTRAINT,T1_MC_Value:60,"
        "T2_MT_Value:5,Coin:0,Dish:0,Like:5,FSCCoin:0,FSCDish:0,FSCLike:5,Customer:0,Time:2,FoodBurns:0,"
        "FoodDiscard:0,CustomerLeave:0,FailCount:0,SC_Customer:0,SC_Timer:0,SC_ExtraChance:0," +
        noBoostersOrCombos + "Ads_SC:0,Ads_DoubleCoin:50,InApp:2,LevelAttempt:1,Complete:1,SCFailCount:0,ISTester:0";
    const std::string balance =
        "CurrencyBalance Truck:1,Level:7,SubLevel:2,Coin_Earn:100,Coin_Spend:0,Gems_Earn:1,Gems_Spend:0,"
        "BalanceCoin:900,BalanceGems:51," +
        noBoosters("BE_") + noBoosters("BS_") +
        "BB_AutoServe:0,BB_InstaCook:0,BB_BurnProof:0,BB_DoubleCoin:3,BB_InstaServe:3,BB_MagicDish:3,BB_Candy:0,"
        "BB_AddCustomer:3,BB_AddTime:3,BB_ExtraChance:3," +
        "SP_Coin_Earn:100,SP_Gems_Earn:1," + noBoosters("SP_BE_") + "SP_Coin_Spend:0,SP_Gems_Spend:0," +
        noBoosters("SP_BS_") + "ISTester:0";
    EXPECT_EQ(takeLevelEvents(), (Lines{"LevelProgression Truck:01,Level:007,SubLevel:2,Strted:1",
                                        "LevelProgression Truck:01,Level:007,SubLevel:2,Completed:1", win, balance}));
    EXPECT_EQ(MyDB::GetRewardData(RewardType::Coin), 900);
    EXPECT_EQ(AlwaysAliveScript::instance->InAppPurchaseCounter, 0);

    // Time runs out twice. The first offer is used and the level goes on; the second is closed,
    // which ends the level as failed.
    ASSERT_TRUE(play(R"(level 4 1
until ExtraChance 100
wait 1.5
tap ExtraChance/Panel/Offer/Ways/Paid/Use
until closed ExtraChance
until ExtraChance 60
wait 1.5
tap ExtraChance/Panel/Close
until LevelFailed
tap LevelFailed/Panel/Buttons/Upgrade
until Upgrades/Screen 15
until no Loader/Screen
tap Chosen/Upgrade)"));
    // The four failure lines differ only in Time and SC_Timer. The level allows 45 seconds, so
    // time first runs out at 46, and after one extra chance at 77. Both moments are written twice.
    const auto failure = [&](int seconds, int chances) {
        return "LevelFail Truck:1,Level:4,SubLevel:1,T1_MC:TIME,T2_MT:DISHES,T3_ST:NO_CONSTRAINT,T1_MC_Value:45,"
               "T2_MT_Value:5,Coin:0,Dish:0,Like:0,FSCCoin:0,FSCDish:0,FSCLike:0,Customer:0,Time:" +
               std::to_string(seconds) +
               ",FoodBurns:0,FoodDiscard:0,CustomerLeave:0,SC_Customer:0,SC_Timer:" + std::to_string(chances) +
               ",SC_ExtraChance:0," + noBoostersOrCombos + "Ads_SC:0,InApp:0,LevelAttempt:1,SCFailCount:0,ISTester:0";
    };
    const std::string upgrade =
        "ItemUpgrade Truck:01,Level:4,ItemName:Fryer,ItemUpgradeLevel:1,ItemPrice:110,"
        "ItemSpendCoins:110,ItemSpendGems:0,RemainCoins:790,RemainGems:51,ISTester:0";
    EXPECT_EQ(takeLevelEvents(), (Lines{"LevelProgression Truck:01,Level:004,SubLevel:1,Strted:1", failure(46, 0),
                                        failure(46, 0), failure(77, 1), failure(77, 1),
                                        "LevelProgression Truck:01,Level:004,SubLevel:1,Failed:1", upgrade}));
    EXPECT_EQ(MyDB::GetRewardData(RewardType::Coin), 790);
    // Two levels were started, one won and one lost. The four LevelFail lines still make only one
    // failed level, and FSCFailedPerSession counts the two times that the time ran out.
    EXPECT_EQ(UserSessionProgress::GetPerSessionKeys().toJson(),
              R"({"StartPerSession":"2","WinPerSession":"1","FailedPerSession":"1","FSCFailedPerSession":"2"})");
}

TEST_F(Analytics, TheFileSurvivesATornLineAndAFullDiskAndIsRotated) {
    // Z stays before A, so parameters keep the order in which they were given. The quote and the
    // line break are escaped, which keeps an event on one line of the file.
    const std::string line = R"({"time":"2026-01-01T12:00:00Z","service":"Game","name":"LevelWin",)"
                             R"("parameters":{"Z":"a\"\n","A":"1"}})";
    const auto send = [] {
        ByteBrewEvents::WinEvent({{"Z", "a\"\n"}, {"A", "1"}});
        // Waits here so that the write is tried while the caller's FullDisk still exists, and not
        // after the disk has room again.
        state<ThreadPool>().finish();
    };
    SPrefs::plainPreferences();  // opens the save, while the disk has room
    // A line that was cut off, without a line break. The next event has to begin a line of its own
    // instead of continuing this one.
    writeFile(file, "{\"ti");
    {
        const FullDisk full;
        send();
    }
    send();
    // The event sent to the full disk is lost, but the log goes on: the second send is the one
    // line after the torn one.
    EXPECT_EQ(lines(), (Lines{"{\"ti", line}));

    const auto older = game.options.data / AnalyticsLog::OlderFileName;
    writeFile(older, "oldest");
    // Brings the file to its limit without writing events. The next one must then move it over the
    // older file, whose size changes from the 6 bytes of "oldest" to MaxBytes, and start a new
    // file.
    std::filesystem::resize_file(file, AnalyticsLog::MaxBytes);
    send();
    EXPECT_EQ(lines(), Lines{line});
    EXPECT_EQ(std::filesystem::file_size(older), AnalyticsLog::MaxBytes);
}

// Writing happens on other threads, so order is not a matter of course. The numbers as names show
// a swapped or lost event at once.
TEST_F(Analytics, ABurstOfEventsKeepsItsOrder) {
    Lines expected;
    for (int i = 0; i < 2000; i++) {
        ByteBrewEvents::GameEventsEvent(std::to_string(i), {});
        expected.push_back(std::to_string(i) + " ");
    }
    EXPECT_EQ(takeEvents(), expected);
}

TEST_F(Analytics, OnlyTheThreadPoolReadsAndWritesForAnEvent) {
    skipFirstStart();
    ASSERT_TRUE(boot());
    const auto sendEvents = [] {
        AnalyticsEvents::LogEvent_LevelEntry(2, 7, 1);
        ByteBrewEvents::WinEvent(ToDictionary(LevelProgress{}, false, 60));
        ByteBrewEvents::CurrencyBalanceEvent(CurrencyBalance{}.ToDictionary());
        state<ThreadPool>().finish();
        state<ThreadPool>().step();
    };
    sendEvents();  // the sanitizer makes system calls of its own when it first checks a type
    // sendEvents waits for the pool inside the measured call, so the events are written in the
    // meantime and the count is still 0: the pool's own calls are not in it.
    EXPECT_EQ(countDiskCalls(sendEvents), 0);
    // Shows that the counter does notice disk calls, by reading the file on this thread. Three
    // events from each of the two sendEvents make the 6 lines.
    EXPECT_GT(countDiskCalls([this] { EXPECT_EQ(lines().size(), 6u); }), 0);
}

// Three level entries are made: one on a muted device, one during an automatic completion and one
// normally. Only the last is written, but the day's count is 3.
TEST_F(Analytics, MutedEventsAreNotSentButLevelsAreStillCounted) {
    isQNLDevice.set(true);
    AnalyticsEvents::LogEvent_LevelEntry(2, 7, 1);
    isQNLDevice.set(false);
    service<AnalyticsService>().IsAutoCompleted = true;
    AnalyticsEvents::LogEvent_LevelEntry(2, 7, 1);
    ByteBrewEvents::WatchAdTrackEvent(AdType::Banner, "Map", "unit", AdProvider::Admob);
    service<AnalyticsService>().IsAutoCompleted = false;
    // Nothing is muted here, yet an event with an empty name is dropped.
    ByteBrewEvents::GameEventsEvent("", {});
    AnalyticsEvents::LogEvent_LevelEntry(2, 7, 1);
    EXPECT_EQ(takeEvents(), Lines{"LevelProgression Truck:02,Level:007,SubLevel:1,Strted:1"});
    EXPECT_EQ(UserSessionProgress::GetPerDayKeys().toJson(), R"({"StartPerDay":"3"})");
}

TEST_F(Analytics, ATesterSendsLevelEventsButNoAdOrFeatureEvents) {
    // Using the test's own data folder as a tester folder makes the player a tester, which the
    // event below reports as ISTester:1.
    platform().testerFolders = {game.options.data};
    ByteBrewEvents::WatchAdEvent({});
    ByteBrewEvents::WatchAdTrackEvent(AdType::Banner, "Map", "unit", AdProvider::Admob);
    ByteBrewEvents::GameEventsEvent(ByteBrewEventsHeader::CarRace, {});
    ByteBrewEvents::InAppPurchaseEvent(PurchaseBalance{1, 4, "pack"}.ToDictionary());
    EXPECT_EQ(takeEvents(), Lines{"PurchaseBalance Truck:1,Level:4,InApp_Id:pack,ISTester:1"});
}

// Level 5 is won before boot() and is not made up for later. After it, level 10 is reported, while
// 11 and 30 are not.
TEST_F(Analytics, MilestonesNeedTheBackEnd) {
    AnalyticsEvents::LogEvent_LevelWin(1, 5, 1);
    skipFirstStart();
    ASSERT_TRUE(boot());
    for (int level : {10, 11, 30}) AnalyticsEvents::LogEvent_LevelWin(1, level, 1);
    for (int level : {5, 10, 11, 30})
        EXPECT_EQ(sent("UserLevel_" + std::to_string(level)), level == 10 ? 1 : 0) << level;
}

TEST_F(Analytics, LowMemoryIsReportedAtMostTwiceASecond) {
    // The limit of 100 itself already counts as too little.
    platform().freeMemory = 101;
    EXPECT_FALSE(GameUtilities::CheckIsNotEnoughtMemory());
    platform().freeMemory = 100;
    EXPECT_TRUE(GameUtilities::CheckIsNotEnoughtMemory());
    // The calls come at 0, .3 and .6 seconds. The second is less than half a second after the
    // first and is dropped; the third is counted again.
    for (int expected : {1, 1, 2}) {
        ByteBrewEvents::NotEnoughMemory(GameUtilities::GetDeviceDetails("banner"));
        EXPECT_EQ(sent("LowMemory"), expected);
        steps(.3);
    }
}

// Rewards of one type are added up, so 50 and 30 coins give Coin:80. The columns have a fixed
// order that does not follow the rewards.
TEST_F(Analytics, RewardsAreSummedIntoColumns) {
    skipFirstStart();
    ASSERT_TRUE(boot());
    state<EventCalendars>().eventList = {{EventCalenderName::DishHarvest, 30},
                                         {EventCalenderName::SignatureDish, 2, UnlockedType::TruckType}};
    claim({.header = "Dish Harvest Rewards!", .box = RewardBoxType::None},
          {{RewardType::Coin, 50}, {RewardType::MagicBooster, 2}, {RewardType::Coin, 30}}, NoMark);
    // A blank header without rewards writes nothing, so only two events are expected below.
    GameEventsDataCollect::AddEventRewardData(" ", {});
    ByteBrewGameEvents record{.Truck = 3, .Event_Start = 1, .Level = 12};
    // BronzeCard has no column and leaves no trace in the expected event.
    record.AddRewards({{RewardType::InfiniteHeartTime, 15}, {RewardType::BronzeCard, 1}, {RewardType::Diamond, 2}});
    service<AnalyticsService>().GameEventsEvent(ByteBrewEventsHeader::CookPass, record.ToDictionary(4));
    // Thursday comes from the test's clock, which starts on 1 January 2026.
    EXPECT_EQ(takeEvents(),
              (Lines{"Events Eventname:Dish Harvest Rewards!,WeekDay:Thursday,Truck:1,Level:1,SubLevel:0,ReachLevel:1,"
                     "ReachSubLevel:1,Event_Levelunlock:11,MagicDish:2,Coin:80,ISTester:0",
                     "Roda Dero Truck:3,Event_Start:1,WeekDay:Thursday,Level:12,SubLevel:1,ReachLevel:1,"
                     "ReachSubLevel:1,Gems:2,InfHeart:15,Playedlevel:4,ISTester:0"}));

    // Building the dictionary also ends the period that the SP_ columns count, so a second call
    // straight after the first finds 0.
    const auto earnedSinceLastTime = [] {
        return Data::fromJson(CurrencyBalance{}.ToDictionary().toJson())["SP_BE_MagicDish"].asInt();
    };
    EXPECT_GE(earnedSinceLastTime(), 2);
    EXPECT_EQ(earnedSinceLastTime(), 0);
}

// Writing again on the same day sends nothing. Day 2 sends the first day's counts and starts new
// ones. On day 3 the count begins again at 1 as well, but no second event follows.
TEST_F(Analytics, ADaysCountsAreSentOnceOnALaterDay) {
    auto& progress = playerState<UserSessionProgress>();
    progress.WritePerDayData();
    for (auto type : {UserSessionType::Win, UserSessionType::Start, UserSessionType::Start}) progress.Increase(type);
    progress.WritePerDayData();
    EXPECT_EQ(takeEvents(), Lines{});
    for (int day : {2, 3}) {
        game.clock.utc = Date::of(2026, 1, day);
        progress.WritePerDayData();
        progress.Increase(UserSessionType::Start);
        EXPECT_EQ(UserSessionProgress::GetPerDayKeys().toJson(), R"({"StartPerDay":"1"})");
    }
    EXPECT_EQ(takeEvents(), Lines{"PerDayProgress StartPerDay:2,WinPerDay:1"});
}

TEST_F(Analytics, PlayTimeBucketsCountRealTimeWhenSwitchedOn) {
    PlayTimeBuckets.set(true);
    auto& buckets = state<QuarnAppsflyerScript>();
    // Switches off one bucket, so after two minutes the value must stay at 1 until the third is
    // reached.
    buckets.for2minutes = false;
    int raised = 0;
    buckets.on3minuteMethod.listen([&raised] { raised++; });
    skipFirstStart();
    ASSERT_TRUE(boot());
    // Stops game time, so that only real time can fill the buckets.
    game.clock.speed = 0;
    // The steps add up to 59, 119, 179 and 239 seconds. At 179 two minutes have passed, but that
    // bucket is off; at 239 the third is due and its event is raised once.
    for (int expected : {0, 1, 1, 3}) {
        steps(expected == 0 ? 59 : 60);
        EXPECT_EQ(buckets.currentMinutes, expected);
    }
    EXPECT_EQ(raised, 1);
}

}  // namespace
