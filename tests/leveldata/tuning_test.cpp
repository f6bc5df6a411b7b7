// Tests the tuning files and the level target files, from the content server to the values that the game reads.
#include <set>

#include "core/game_delegates.h"
#include "core/session/always_alive_script.h"
#include "engine/platform/storage.h"
#include "engine/scene/world.h"
#include "leveldata/content/pack_cache.h"
#include "leveldata/content/scripted_content_server.h"
#include "leveldata/truck_menu.h"
#include "leveldata/trucks_level_maintain.h"
#include "leveldata/tuning/azure_truck_helper.h"
#include "leveldata/tuning/azure_truk_downloader.h"
#include "leveldata/tuning/server_json.h"
#include "leveldata/tuning/target_remote_config.h"
#include "levelplay/driver/game_controller.h"
#include "progression/keys/game_keys.h"
#include "support/whole_game_test.h"
#include "ui/loading/scene_loader.h"

using namespace vantorel;

namespace {

// Three rows share the Id "Donut", and they become one list of three costs: 20, 21 and 22. The
// name comes from the first row, so "Ignored" in the third must not appear. Blanks and line breaks
// around values are there on purpose, as in " LIKES\n" and " 21\n", and the blank Order_2 must
// leave no dish behind.
const std::string Tuned = R"({
    "Target": [{"GlobleLevel": 1, "Sub Level": 1, "targetValue": 77, "Gems": 9, "levelTarget": " LIKES\n"}],
    "Order": [{"GlobleLevel": 1, "Sub Level": 1, "Order_1": "12", "Order_2": " ", "Order_3": "1"}],
    "ItemData": [{"Id": "Donut", "ItemName": "The \"ring\"", "ItemCost": "20"}, {"Id": "Donut", "ItemCost": " 21\n"},
                 {"Id": "Donut", "ItemName": "Ignored", "ItemCost": "22"}]})";

// The config is looked up again at each call, so an expectation after a restart reads the new
// run's values and holds no reference into an earlier one.
const LevelConfig& firstLevel() { return *LevelConfig::Load(1, 1); }
const ItemMaster& donut() { return *TruckMenu::Load(1)->item("Donut"); }

/// Runs the game's two downloaders several times on one save.
struct Tuning : testing::Test {
    // This folder outlives each single run. Whatever one run stores here is found by the next,
    // which is the only link between two runs. It is declared before the game and so is removed
    // after it.
    TempFolder save;
    std::optional<Game> game;

    /// Starts a run in which the server has this file for truck 1, or is offline.
    void restart(const std::optional<std::string>& text, const TruckJsonFile& file = AzureTrukDownloader::file) {
        // TearDown is called by hand for the run that ends here, because its error count is lost
        // once the game is replaced. The test framework calls it again for the last run.
        if (game) TearDown();
        game.emplace(wholeGameOptions(save.path));
        // The server's answer is prepared before the downloaders are added, so their first request
        // already meets it. Without a text the server is offline, and the empty entry below plays
        // no part.
        scriptedContentServer().offline = !text;
        scriptedContentServer().files[file.ServerUrl(1)] = text.value_or("");
        world().kept().add("Tuning").add<AzureTrukDownloader>();
        world().kept().add("Targets").add<TargetRemoteConfig>();
        settle();
    }
    void settle() {
        // Five frames, about 0.08 seconds, give a download and the work that follows it time to
        // finish. An expectation straight after the event could still see the old values.
        for (int frame = 0; frame < 5; frame++) game->step(1. / 60);
    }
    void selectTruck(int truck) {
        AlwaysAliveScript::TruckIndexChanged().raise(truck);
        settle();
    }
    // A run must end without a single logged error, even one that was fed a broken file or had no
    // connection.
    void TearDown() override { EXPECT_EQ(game->errors(), 0) << testing::PrintToString(game->errorTexts()); }

    static void expectTuned() {
        EXPECT_EQ(firstLevel()._targetValue(), 77);
        EXPECT_EQ(firstLevel()._levelTarget(), LevelTarget::LIKES);
        // "12" is read as item 1 with 2, and a plain "1" as item 1 with 0. The blank column
        // between them is skipped, so the row makes one order of two dishes.
        EXPECT_EQ(firstLevel()._orders(), (std::vector<Order>{{{{1, 2}, {1, 0}}}}));
        EXPECT_EQ(donut()._ItemCost(), (std::vector{20, 21, 22}));
        EXPECT_EQ(donut()._ItemName(), "The \"ring\"");
    }
    // The accessors with a leading underscore prefer a tuned value, while the plain fields hold
    // the built-in one. If both are equal, no tuning is in force. This also works for values that
    // a test doesn't know.
    static void expectBuiltIn() {
        EXPECT_EQ(firstLevel()._targetValue(), firstLevel().targetValue);
        EXPECT_EQ(firstLevel()._constraintValue(), firstLevel().constraintValue);
        EXPECT_EQ(firstLevel()._levelTarget(), firstLevel().levelTarget);
        EXPECT_EQ(firstLevel()._mainConstraint(), firstLevel().mainConstraint);
        EXPECT_EQ(firstLevel()._gemsReward(), firstLevel().gemsReward);
        EXPECT_EQ(firstLevel()._orders(), firstLevel().orders);
        EXPECT_EQ(donut()._ItemCost(), donut().ItemCost);
        EXPECT_EQ(donut()._ItemName(), donut().ItemName);
    }
};

}  // namespace

TEST_F(Tuning, ChangesATargetAnOrderAndAPriceAlsoOfflineAfterARestart) {
    restart(Tuned);
    expectTuned();
    // The server is silent in this run, so the tuned values can only come from the copy that the
    // first run stored.
    restart(std::nullopt);
    expectTuned();

    // Deleting the user's data drops the values in use at once, without a restart. The stored file
    // stays, because it belongs to the game's content and not to the player's progress.
    GameDelegates::RaiseOnDeleteUserDataInvoke();
    expectBuiltIn();
    EXPECT_TRUE(AzureTrukDownloader::file.HasJson(1));
}

TEST_F(Tuning, ABrokenFileLeavesTheBuiltInValuesAfterARestart) {
    for (const char* broken : {"{\"Target\": [", "[]", R"({"Target": [{"Gems": "many"}]})",
                               R"({"Order": [{"Order_1": "pie"}]})", R"({"ItemData": [{"ItemCost": "1.5"}]})"}) {
        SCOPED_TRACE(broken);
        // A good file is stored first, so each case also shows that a broken download puts an end
        // to the older copy. Otherwise the offline run below would still find 77 as the target.
        restart(Tuned);
        restart(broken);
        EXPECT_FALSE(AzureTrukDownloader::instance->IsServerLoaded(1));
        restart(std::nullopt);
        expectBuiltIn();
    }
    // Here the stored copy itself is damaged, not the download. The next run has to remove it,
    // even without a connection to replace it.
    AzureTrukDownloader::file.SaveJson(1, "{");
    restart(std::nullopt);
    EXPECT_FALSE(AzureTrukDownloader::file.HasJson(1));
}

TEST_F(Tuning, ValuesThatWouldBreakALevelAreIgnored) {
    // All these files parse, so they count as loaded, but their values must not be used. They hold
    // a row without values, negative numbers, kinds without their number, a kind in small letters,
    // an empty second order, a dish with three digits, two costs instead of three, and a negative
    // cost between two good ones. One bad entry rejects the whole list: the costs 1, -2 and 3
    // leave none of the three in use.
    for (const char* harmful :
         {R"({"Target": [{"GlobleLevel": 1, "Sub Level": 1}]})",
          R"({"Target": [{"GlobleLevel": 1, "Sub Level": 1, "targetValue": -5, "Gems": -5}]})",
          R"({"Target": [{"GlobleLevel": 1, "Sub Level": 1, "levelTarget": "LIKES", "mainConstraint": "TIME"}]})",
          R"({"Target": [{"GlobleLevel": 1, "Sub Level": 1, "targetValue": -1, "levelTarget": "likes"}]})",
          R"({"Order": [{"GlobleLevel": 1, "Sub Level": 1, "Order_1": "12"}, {"GlobleLevel": 1, "Sub Level": 1}]})",
          R"({"Order": [{"GlobleLevel": 1, "Sub Level": 1, "Order_1": "1", "Order_2": "213"}]})",
          R"({"ItemData": [{"Id": "Donut", "ItemCost": "20"}, {"Id": "Donut", "ItemCost": "21"}]})",
          R"({"ItemData": [{"Id": "Donut", "ItemCost": "1"}, {"Id": "Donut", "ItemCost": "-2"},
                           {"Id": "Donut", "ItemCost": "3"}]})"}) {
        SCOPED_TRACE(harmful);
        restart(harmful);
        EXPECT_TRUE(AzureTrukDownloader::instance->IsServerLoaded(1));
        expectBuiltIn();
        // The file was stored although its values are ignored. It is deleted so that the next case
        // cannot fall back on it.
        AzureTrukDownloader::file.DeleteJson(1);
    }
}

TEST_F(Tuning, AStationKeepsAtLeastOneSlot) {
    for (const int slots : {0, 1}) {
        // Three equal rows are needed, since a list that is too short would be ignored for its
        // length and the number of slots would not be tested.
        Data::List rows(3, Data::Map{{"Id", "DonutFryer"}, {"NoOfServing", std::to_string(slots)}});
        restart(Data(Data::Map{{"ItemData", rows}}).toJson());
        const ItemMaster& station = *TruckMenu::Load(1)->item("DonutFryer");
        // With 0 slots the built-in list stays, while 1 is the smallest number accepted and gives
        // {1, 1, 1}.
        EXPECT_EQ(station._numberOfServing(), slots ? std::vector(3, slots) : station.numberOfServing);
    }
}

TEST_F(Tuning, TheStoredCopyAnswersWhereTheDownloadHasNoRow) {
    restart(Tuned);
    // An empty object is a valid download without rows. It does not wipe out the stored copy, so
    // each lookup falls through to that.
    restart("{}");
    expectTuned();

    restart(Tuned);
    // This time the download has a row for the level. Its target value of -1 still lets the stored
    // 77 through, but for the gems and the kind of target the row has the last word: the result is
    // no value at all, not the stored 9 and LIKES.
    restart(R"({"Target": [{"GlobleLevel": 1, "Sub Level": 1, "targetValue": -1, "Gems": 0}]})");
    EXPECT_EQ(AzureTruckHelper::GetLevelTargetValue(1, 1, 1), 77);
    EXPECT_FALSE(AzureTruckHelper::GetGems(1, 1, 1));
    EXPECT_FALSE(AzureTruckHelper::GetLevelTarget(1, 1, 1));
}

TEST_F(Tuning, ATruckIsRequestedUntilItsDownloadSucceeds) {
    restart(std::nullopt);
    ScriptedContentServer& server = scriptedContentServer();
    server.offline = false;
    for (const int truck : {0, 1, 2, 2}) {
        server.files[AzureTrukDownloader::file.ServerUrl(1)] = "{}";
        selectTruck(truck);
    }
    const std::string first = contentUrl("targetjson/T1_TruckData.json");
    // Truck 1 is asked for again because its first request met an offline server. Truck 2 is
    // selected twice but asked for once.
    EXPECT_EQ(server.requested, (std::vector{first, first, contentUrl("targetjson/T2_TruckData.json")}));
}

TEST_F(Tuning, TheShippedFilesFlagOneSubLevelForEachEssentialUpgrade) {
    restart("{}");
    usePackSources();
    // The scripted answers and the loaded "{}" both have to go, or they would hide the files from
    // the pack that this test is about.
    scriptedContentServer().files.clear();
    AzureTrukDownloader::instance->ClearAllData();
    const auto& trucks = state<TrucksLevelMaintain>();
    for (int truck = 1; truck <= trucks.TruckLength(); truck++) {
        selectTruck(truck);
        const auto& items = TruckMenu::Load(truck)->items;
        std::set<int> machineLevels;
        for (const ItemMaster& item : items)
            if (item.type == UpgradeType::EQUIPMENT) machineLevels.insert(item.MinimumLevelRequiredForUpgrade);
        const std::string file = "content/targetjson/T" + std::to_string(truck) + "_TruckData.json";
        int due = 0, flags = 0;
        for (int level = trucks.levels(truck).first; level <= trucks.levels(truck).last; level++) {
            // An upgrade is due three levels after it becomes available. If a machine has the
            // minimum level 4, then at level 7 all items with the minimum 4 are counted, not just
            // the machine. With one machine and one dish that adds 2. Levels without a machine add
            // nothing.
            if (machineLevels.contains(level - 3))
                due += int(std::ranges::count(items, level - 3, &ItemMaster::MinimumLevelRequiredForUpgrade));
            for (int subLevel = 1; subLevel <= 3; subLevel++)
                flags += AzureTruckHelper::GetAutoUpgradeOpen(truck, level, subLevel).value_or(false);
            // Both counts run on through the truck's levels, so a flag may come later than its
            // upgrade is due but never earlier.
            EXPECT_LE(flags, due) << file << " flags level " << level << " before an essential upgrade is due";
        }
        // Without this check a truck with no flags and no upgrades due would pass with 0 equal to
        // 0.
        EXPECT_GT(flags, 0);
        EXPECT_EQ(flags, due) << "The menu of truck " << truck << " has " << due << " essential upgrades. In " << file
                              << ", give each a row with \"AutoUpgradeOpen\" (docs/tuning.md).";
    }
}

TEST_F(Tuning, LevelTargetsMoveKeysOnlyWhileTheSettingIsOn) {
    // Two rows claim the key of level 1, and the one for sub level 3 prevails. Level 2 keeps its
    // key in sub level 1, because "yes" is not "true" and sub level 4 is not accepted.
    const char* rows = R"([{"GlobleLevel": 900, "Sub Level": 2, "Key": "true"},
                           {"GlobleLevel": 1, "Sub Level": 2, "Key": "true", "levelTarget": "LIKES", "Gems": 4},
                           {"GlobleLevel": 1, "Sub Level": 3, "Key": "true", "levelTarget": " LIKES"},
                           {"GlobleLevel": 2, "Sub Level": 3, "Key": "yes"},
                           {"GlobleLevel": 2, "Sub Level": 4, "Key": "true"}])";
    restart(rows, TargetRemoteConfig::file);
    selectTruck(1);
    EXPECT_EQ(GameKeys::keySubLevel(1), 1);

    // The first pass reads the rows from the server, the second has no connection and must get the
    // same keys from the stored copy.
    for (const auto& text : {std::optional<std::string>(rows), std::optional<std::string>()}) {
        restart(text, TargetRemoteConfig::file);
        LevelTargetsDownload.set(true);
        selectTruck(1);
        EXPECT_EQ(GameKeys::keySubLevel(1), 3);
        EXPECT_EQ(GameKeys::keySubLevel(2), 1);
        EXPECT_EQ(GameKeys::keySubLevel(900), 2);
        EXPECT_EQ(GameKeys::keySubLevel(899), 0);
    }

    restart("{}", TargetRemoteConfig::file);
    LevelTargetsDownload.set(true);
    selectTruck(1);
    // Unlike the truck files, an empty download here leaves no stored copy, not even the one from
    // the runs before.
    EXPECT_FALSE(TargetRemoteConfig::file.HasJson(1));
}

TEST(ServerJson, IsUnescapedOnlyWhenItDoesNotParse) {
    // The first text parses as it is, and unescaping it would end the string at the inner quotes.
    // The last is escaped as a whole and parses only after unescaping. The two between show that
    // tabs and carriage returns are dropped, even from a key, while line feeds stay.
    const std::pair<const char*, const char*> cases[] = {{R"({"a": "say \"hi\" \\n"})", "say \"hi\" \\n"},
                                                         {R"({"a\t": "x\ty"})", "xy"},
                                                         {"{\"a\": \"\\\"x\ty\r\n\"}", "\"xy\n"},
                                                         {R"({\n\t\"a\": \"x\ty\n\u0041\u00e9\"})", "xy\nA\u00e9"}};
    for (const auto& [text, value] : cases) EXPECT_EQ(parseServerJson(text)["a"], Data(value)) << text;
    // The text ends within an escape, which must give an error and not a read past the end.
    EXPECT_THROW(parseServerJson("{\\u"), DataError);
}

TEST_F(WholeGameTest, ARunningLevelKeepsTheTuningItBeganWith) {
    ScriptedContentServer& server = scriptedContentServer();
    // An empty answer makes the level begin with the built-in values, so the later change can be
    // seen.
    server.files[AzureTrukDownloader::file.ServerUrl(1)] = "";
    skipFirstStart();
    ASSERT_TRUE(boot());
    tapStart();
    ASSERT_TRUE(GameController::instance);

    server.files[AzureTrukDownloader::file.ServerUrl(1)] = Tuned;
    AzureTruckHelper::Raise_OnEventDataUpdate(1);
    steps(1);
    EXPECT_TRUE(AzureTrukDownloader::file.HasJson(1));
    // The new file is already stored at this point, but the running level must not change its
    // target or prices under the player. The values are taken over when the first scene is loaded.
    Tuning::expectBuiltIn();

    Sceneloader::instance->LoadFirstScene();
    steps(4);
    Tuning::expectTuned();
}
