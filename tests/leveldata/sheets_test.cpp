// Tests the settings sheets, from the content server to the tables that features read, and the event calendar record.
#include <algorithm>

#include "core/store/db_keys.h"
#include "events/solo/dice/dice_board.h"
#include "events/team/quest/team_quest_data.h"
#include "leveldata/content/scripted_content_server.h"
#include "leveldata/import/csv_parser.h"
#include "leveldata/remote/remote_config_controller.h"
#include "leveldata/sheets/ab_testing_events_helper.h"
#include "leveldata/sheets/event_calender.h"
#include "progression/keys/truck_unlock.h"
#include "support/whole_game_test.h"

using namespace vantorel;

namespace {

/// Prints a table's values without their keys, which are in alphabetical order, and without the default reward kind.
std::string outline(const Data& data) {
    // Numbers, texts and other single values print as they are and end the recursion.
    if (!data.isList() && !data.isMap()) return data.asText();
    // A reward is recognized by this key and shortened to its amount and kind, such as 100Coin.
    if (data.has("remoteConfigType")) return data["Amount"].asText() + data["rewardType"].asText();
    std::string text;
    if (data.isList())
        for (const Data& element : data.list()) text += " " + outline(element);
    else
        for (const auto& [key, value] : data.map()) text += " " + outline(value);
    // Each element was added with a space in front, so the first one is dropped. On an empty text
    // the erase does nothing, and an empty list prints as [].
    return (data.isList() ? "[" : "{") + text.erase(0, 1) + (data.isList() ? "]" : "}");
}
std::string outline(const SheetTable& table) {
    return std::visit([](const auto& typed) { return outline(toData(typed)); }, table);
}

// Semicolons stand for line breaks, which lets a whole sheet fit into one literal. No cell can
// contain one for that reason.
Data rows(std::string csv) {
    std::ranges::replace(csv, ';', '\n');
    return sheetRowsOf(CSVParser::ParseCSV(csv));
}

}  // namespace

TEST_F(GameTest, SheetsBecomeTables) {
    using enum SheetFormat;
    struct Case {
        SheetFormat format;
        std::vector<std::pair<const char*, const char*>> sheets;  // names and rows; the reward's columns are added
        // The expected outline. Values follow the alphabetical order of their keys, not that of
        // the columns: a MinValue of 1 and a MaxValue of 9 print as {9 1}.
        const char* table;
        // Counts sheets that throw, not rows. A sheet stops at its first bad row and keeps the
        // rows before it.
        int failures = 0;
    };
    // Rows with the same key are gathered under its first appearance: ranks 3, 1, 3 give rank 3
    // with two rewards, then rank 1. Header case and spaces around a cell don't matter, and a
    // reward may be given by number, 0 for Coin and 1 for Diamond. A later sheet of the same kind
    // replaces the earlier one, except for daily tasks, whose rewards add up. In the pass, a row
    // with index 0 after tier 1 still goes to tier 0, and a state with several rewards becomes a
    // GIFTBOX instead of a SINGLE.
    const Case cases[] = {
        {CommonFormatEventsWithRankDataDownloader,
         {{"", "RANK;3,Coin,100;1,1,5;3, Diamond ,7"}},
         "{[{3 [100Coin 7Diamond]} {1 [5Diamond]}]}"},
        {CommonFormatEventsWithRankDataDownloader,
         {{"", "Rank;1,Coin,1"}, {"", "Rank;2,Coin,2;2,coin,3;2,Coin,4"}},
         "{[{2 [2Coin]}]}",
         1},
        {CommonFormatEventsWithRankDataDownloader,
         {{"", "Rank;1,0,1;1,47,2"}},
         "{[{1 [1Coin]}]}",
         1},  // no such reward
        {CommonFormatEventsWithRankDataDownloader, {{"", "Rank;1,Coin,1;1,Coin,0;1,Coin,2"}}, "{[{1 [1Coin]}]}", 1},
        {CommonFormatEventsWithRankDataDownloader, {{"", "Rank;,Coin,1"}}, "{[]}", 1},
        {CommonFormatWithTargetDataDownloader,
         {{"", "Rank,Target;1,10,Coin,100;1,20,Diamond,5"}},
         "{[{1 10 [100Coin 5Diamond]}]}"},
        {FreeCoinsDataDownloader, {{"", "Rank,Target;1,10,Coin,100;2,20,Diamond,5"}}, "{2 20 [100Coin 5Diamond]}"},
        {CookPassDataDownloader,
         {{"Pass_Gem",
           "Index,PassRewardTarget,SeasonPassState;0,10,NORMAL,Coin,1;0,,NORMAL,Coin,2;0,,PURCHASED,Coin,3;1,20,NORMAL,"
           "Coin,4;0,,NORMAL,Coin,5"}},
         "{[{[{0 10 [{{[1Coin 2Coin 5Coin]} GIFTBOX NORMAL} {{[3Coin]} SINGLE PURCHASED}]} {1 20 [{{[4Coin]} SINGLE "
         "NORMAL}]}] Gem}]}"},
        {CookPassDataDownloader,
         {{"Pass_Gem", "Index,SeasonPassState;1,NORMAL,Coin,1;1,NORMAL,Coin,2"}, {"Pass", "Index"}},
         "{[{[{1 0 [{{[1Coin]} SINGLE NORMAL}]}] Gem}]}",
         2},
        // A bad board name fails only its own sheet, and a board's second sheet replaces its first.
        {VaruFortuneDataDownloader,
         {{"F_Gem", "ChestNo;9,Coin,9"},
          {"F_Soup", "ChestNo;1,Coin,1"},
          {"F_Booster_2", "ChestNo,TargetCapCount;1,5,Coin,1;1,6,Coin,2"},
          {"F_Gem", "ChestNo;2,Coin,3"}},
         "{[{[{2 0 [3Coin]}] Gem} {[{1 5 [1Coin 2Coin]}] Booster}]}",
         1},
        {DiceEventDataDownloader,
         {{"DiceEvent", "index,PosType;4,KeyPlace"},
          {"Odds",
           "PosType,Probability,MinValue,MaxValue;CoinPlace,40,1,9,Coin;CoinPlace,60,2,8,GiftBox;BlankSpace,5"}},
         "{[{KeyPlace 4}] [{{9 1} CoinPlace 40 [Coin GiftBox]} {{0 0} BlankSpace 5 []}]}"},
        {HarvestDataDownloader,
         {{"H_Gem", "Index,RewardCellTarget,HarvestType;1,50,DishHarvest,Coin,1;1,60,,Coin,2"}},
         "{[{[{DishHarvest 1 50 [1Coin 2Coin]}] Gem}]}"},
        {WeeklyHuntDataDownloader, {{"W_LikeHunt", "Index,TargetValue;0,7,Coin,1"}}, "{[{[{0 [1Coin] 7}] LikeHunt}]}"},
        {TeamQuestDataDownloader,
         {{"TeamQuest_ChestData", "Index,GoalToReach;0,50,Coin,1;1,50,Coin,2"},
          {"TeamQuest_SingleQuestData",
           "QuestInfo,Star,TaskTarget,RequiredAmount,totalNumberOfTasks;Win,5,LevelWin,3,2,Coin,4"},
          {"TeamQuest_TaskTargetName", "TaskTarget;KeyCollect"},
          {"TeamQuest_Other", "Index;1,Nothing"}},
         "{[{50 0 [1Coin 2Coin]}] [] [KeyCollect] [{Win 5 {3 LevelWin} 4Coin 2}]}"},
        {AchievementDataDownloader,
         {{"", "type,header,description,AchievedTargetAmount;EarnTips,A,B,10,Coin,1;EarnTips,C,D,50,Coin,2"}},
         "{[{[{10 1Coin} {50 2Coin}] B A EarnTips}]}"},
        {DailyTaskDataDownloader,
         {{"", "DailyTaskRewardType;ChestReward,Coin,1"}, {"", "DailyTaskRewardType;ChestReward,Coin,2"}},
         "{[{[1Coin 2Coin] ChestReward}]}"},
        {SpinnerDataDownloader, {{"S_Free", "Probability;70,Coin,1;70,Coin,1"}}, "{[{Free [{70 1Coin} {70 1Coin}]}]}"},
        {PlayTimeDataDownloader, {{"", "ShowTime,NextRewardTime;5,10,Coin,1;7,10,Coin,2"}}, "{[{5 10 [1Coin 2Coin]}]}"},
        {EndlessDataDownloader,
         {{"E_Gem", "OfferIndex,OfferType,BundleName;4, watchAd ,NoBundle,Coin,1;4,,,Coin,2"}},
         "[{Gem [{NoBundle [1Coin 2Coin] 4 watchAd}]}]"},
        {EndlessDataDownloader,
         {{"E_Gem", "OfferIndex,OfferType,BundleName;1,InAppPurchase,small_1,Coin,1;2,InAppPurchase,NoBundle,Coin,2"}},
         "[{Gem [{small_1 [1Coin] 1 InAppPurchase}]}]",
         1},
        {VIPOfferDataDownloader,
         {{"",
           "offerType,unlockAtLevel,offerLastDays,VIPType;Daily,15,7,PurchaseRewards,Coin,1;Daily,,,DailyRewards,Coin,"
           "2"}},
         "{[{[2Coin] 7 Daily [1Coin] 15}]}"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(nameOf(c.format));
        // All sheets of a case go into this one table, which is how the cases can show whether a
        // later sheet adds to it or replaces something.
        SheetTable table = emptyTable(c.format);
        int failures = 0;
        for (const auto& [name, text] : c.sheets) {
            std::string csv = text;
            // Adds the reward's columns to the end of the header, so "Rank;1,Coin,1" becomes
            // "Rank,RewardType,RewardAmount;1,Coin,1". A sheet with only a header has no
            // semicolon, and then the smaller of the two positions is the end of the text.
            csv.insert(std::min(csv.find(';'), csv.size()), ",RewardType,RewardAmount");
            try {
                // Caught inside the loop, so that a failed sheet doesn't keep the following ones
                // from being read.
                FetchData(table, name, rows(csv));
            } catch (const DataError&) {
                failures++;
            }
        }
        EXPECT_EQ(outline(table), c.table);
        EXPECT_EQ(failures, c.failures);
    }
}

TEST_F(WholeGameTest, NoSheetIsRequestedByDefault) {
    skipFirstStart();
    ScriptedContentServer& server = scriptedContentServer();
    ASSERT_TRUE(boot());
    // Without this check the loop below would also pass if the boot had asked the server for
    // nothing.
    EXPECT_FALSE(server.requested.empty());
    for (const std::string& url : server.requested) EXPECT_EQ(url.find("eventsdata"), std::string::npos);
    // The built-in gift, which the tests of the groups below use to tell whether a sheet is in
    // effect.
    EXPECT_EQ(giftsOfNewTruck()[0].Amount, 500);
}

TEST_F(WholeGameTest, GroupBHasRowsForEveryTableAndOtherTruckGifts) {
    skipFirstStart();
    // Both settings must be made before the boot, which is when the sheets are loaded.
    StopForNow.set(false);
    SheetGroup.set("B");
    ASSERT_TRUE(boot());
    const auto& manager = state<ABTestingEventsManager>();
    ASSERT_TRUE(manager.Isloaded);
    EXPECT_EQ(manager.downloaders.size(), 36);
    for (const EventsDataDownloader& downloader : manager.downloaders) {
        // A table equal to an empty one of its format means that no row arrived, even if its files
        // did.
        EXPECT_NE(outline(downloader._Data), outline(emptyTable(downloader.format))) << downloader.sheets[0];
        for (const auto& [sheet, isWhole] : downloader.arrived) EXPECT_TRUE(isWhole) << sheet;
    }
    EXPECT_EQ(giftsOfNewTruck()[0].Amount, 800);
    EXPECT_EQ(diceTable().GiftBoxPos.front(), 4);
    EXPECT_EQ(teamQuestData().chests.front().goalToReach, 8);

    EXPECT_TRUE(ABTestingEventsHelper::GetEventData<DiceEvent_GoogleSheet>(EventCalenderName::Dice));
    // The table is handed out only as the type that belongs to the event, and asking for another
    // type gives null instead of a wrong cast.
    EXPECT_FALSE(ABTestingEventsHelper::GetEventData<BoosterRushGoogleSheet>(EventCalenderName::Dice));
    // The same event under its other enumeration has no such table, so the two kinds of names
    // can't be swapped.
    EXPECT_FALSE(ABTestingEventsHelper::GetEventData<DiceEvent_GoogleSheet>(QNL_Events::Dice));

    // The screen has three cards, and a reward that can't be paid would keep the truck locked.
    for (const char* sheet : {"Coin,1;Coin,2", "Coin,1;Coin,2;Coin,-3"}) {
        // Two rewards are too few and a negative one can't be paid, so in both cases the gifts go
        // back to the built-in 500 instead of staying at group B's 800.
        state<ABTestingEventsManager>().supply("TruckComplete", rows("RewardType,RewardAmount;" + std::string(sheet)));
        EXPECT_EQ(giftsOfNewTruck()[0].Amount, 500) << sheet;
    }
}

TEST(Sheets, AStoredSheetStandsInOnlyWhenTheFileLoads) {
    const TempFolder save;
    // Each call runs a new game on the same save, so a sheet stored by one call is there for the
    // next. The calls below depend on their order.
    const auto headerAfter = [&](const std::optional<std::string>& file) {
        Game game(wholeGameOptions(save.path));
        StopForNow.set(false);
        // Set by hand, since no remote configuration is fetched in this test.
        state<RemoteConfigController>().IsInitlized = true;
        // No file at all means an offline server, while an empty text is a file that arrives but
        // can't be read.
        scriptedContentServer().offline = !file;
        scriptedContentServer().files[contentUrl("eventsdata/A/AllEventRewardFile.json")] = file.value_or("");
        state<ABTestingEventsManager>().load();
        for (int frame = 0; frame < 5; frame++) game.step(1. / 60);
        // A broken or missing file is an expected condition and must not be logged as an error.
        EXPECT_EQ(game.errors(), 0);
        const auto& cells =
            ABTestingEventsHelper::GetEventData<AchievementGoogleSheet>(QNL_Events::Achievement)->achievemtCellDatas;
        return cells.empty() ? "built in" : cells[0].header;
    };
    // The rest of a file after the sheet's name, shared by the first two calls. The tab inside the
    // header comes back as a comma.
    const std::string sheet = R"("Data": [{"type": "EarnTips", "header": "A \"big\"\ttip", "RewardType": "Coin",
                                   "RewardAmount": 1}]}])";
    // The key and the sheet's name are both written in another case here, so the sheet isn't taken
    // and nothing is stored.
    EXPECT_EQ(headerAfter(R"([{"SheetName": "achievement", )" + sheet), "built in");
    EXPECT_EQ(headerAfter(R"([{"sheetName": "Achievement", )" + sheet), "A \"big\",tip");
    // This file loads but lists no sheets, so the one stored by the call before stands in.
    EXPECT_EQ(headerAfter("[]"), "A \"big\",tip");
    // The stored sheet is still in the save, but a file that is empty, has the wrong shape or
    // breaks off leads to the built-in table instead.
    for (const char* broken : {"", "{}", "[1]", "[{"}) EXPECT_EQ(headerAfter(broken), "built in");
    EXPECT_EQ(headerAfter(std::nullopt), "built in");
}

TEST_F(GameTest, ACalendarNamesItsOwnSheets) {
    state<EventCalendars>().eventList = {{.EventName = EventCalenderName::CarRace, .FileName = {"Rally"}}};
    const Data sheet = rows("Rank,RewardType,RewardAmount;1,Coin,5");
    // The calendar gives the event a file name of its own, so a sheet under the event's usual name
    // is no longer accepted.
    EXPECT_FALSE(state<ABTestingEventsManager>().supply("CarRace", sheet));
    EXPECT_TRUE(state<ABTestingEventsManager>().supply("Rally", sheet));
    EXPECT_EQ(outline(*state<ABTestingEventsManager>().tableOf(EventCalenderName::CarRace)), "{[{1 [5Coin]}]}");
}

TEST_F(GameTest, ACalendarKnowsTheDaysOnWhichItRuns) {
    // Left without its closing brace, so that the two calendars below can end it differently.
    const char* repeating =
        R"({"timerType": "Monthly", "StartDate": 1, "EndDate": 7, "IsResetInCurrentInterval": true)";
    // The first repeats its seven days without a pause: 1 to 7, 8 to 14 and so on, up to 29 and 30
    // in September. In February 2028 the last window would be the 29th alone, so it is dropped.
    // The other pauses for three days after each window, so the second one opens on the 11th.
    const std::string again = repeating + std::string("}"),
                      later = repeating + std::string(R"(, "NextTimeOpenDays": 3})");
    // The 1st counts in each month and the 15th only in months of 30 days, so it is active in
    // September but not in October.
    const std::string singles = R"({"timerType": "SingleDay", "DateList": [1],
        "_ActiveMonthDate_SingleDayList": [{"activeMonths": "_30Days", "DateIntervalList": [15]}]})";
    // Days 28 and 29 count only in a February of 29 days, so the 28th is active in 2028 and not in
    // 2026. The last day of a span belongs to it, as the 9th shows.
    const std::string spans = R"({"timerType": "MoreThanOneDay", "DateIntervalList": [{"first": 5, "last": 9}],
        "_ActiveMonthDateList": [{"activeMonths": "_29Days", "DateIntervalList": [{"first": 28, "last": 29}]}]})";
    struct Case {
        std::string calendar, active, inactive;
    };
    // For the weekday cases, 27 December 2026 is a Sunday. A range such as Friday to Sunday
    // includes its last day and ends before Monday.
    const Case cases[] = {
        {R"({"StartDay": "Friday", "EndDay": "Sunday"})", "2026-12-27", "2026-12-28"},
        {R"({"StartDay": "Monday", "EndDay": "Thursday"})", "2026-12-31", "2026-12-27"},
        {R"({"timerType": "Specific", "SpecificDays": ["Saturday"]})", "2026-12-26", "2026-12-25"},
        {R"({"timerType": "Monthly", "StartDate": 20, "IsMonthEndDate": true})", "2028-02-29", "2028-02-19"},
        {again, "2026-09-14", "2028-02-29"},  // no window of a single day
        {again, "2026-09-30", "2028-02-29"},
        {later, "2026-09-11", "2026-09-10"},
        {singles, "2026-09-15", "2026-10-15"},
        {spans, "2026-09-09", "2026-09-10"},
        {spans, "2028-02-28", "2026-02-28"},
    };
    for (const Case& c : cases) {
        const auto calendar = fromJson<EventCalender_GoogleSheet>(c.calendar, {.strict = true});
        for (const std::string& day : {c.active, c.inactive}) {
            game.clock.utc = *Date::parse(day);
            // The two days of a case must differ, as the expected answer is found by comparing the
            // day with the active one.
            EXPECT_EQ(calendar.IsActive(), day == c.active) << c.calendar << " on " << day;
        }
    }

    // Level 40 doesn't help a calendar that counts trucks, so the last one stays locked, while a
    // calendar with default values is open.
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 40);
    EXPECT_TRUE(EventCalender_GoogleSheet{}.IsUnlocked());
    EXPECT_FALSE((EventCalender_GoogleSheet{.UnlockedAt = 2, .unlockedType = UnlockedType::TruckType}.IsUnlocked()));
}
