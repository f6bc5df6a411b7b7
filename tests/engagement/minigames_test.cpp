/*
 * Tests how mini-games come into the game and when they are offered. The downloader fetches the
 * packs that are due and loads them, and their entries end up in MinigameDataHelper, which finds a
 * mini-game by its unlock number. Free plays are kept as JSON in the preferences, and a reset of
 * the save returns the helper to the built-in mini-games. Tests with packs call startWith first,
 * which starts the game and then replaces its list of packs.
 */
#include <chrono>

#include "engagement/minigames/minigame_asset_bundle_downloader.h"
#include "engagement/minigames/minigame_data_helper.h"
#include "engagement/minigames/minigame_keys.h"
#include "engagement/minigames/minigame_levels_selector.h"
#include "leveldata/content/common_download_popups.h"
#include "leveldata/content/pack_cache.h"
#include "support/whole_game_test.h"

namespace vantorel {
namespace {

using Names = MiniGameAssetBundleDownloader::Names;

struct MinigamesTest : WholeGameTest {
    static MinigameDataHelper& minigames() { return state<MinigameDataHelper>(); }
    static MiniGameAssetBundleDownloader& downloader() { return state<MiniGameAssetBundleDownloader>(); }

    static MiniGameMetaDataInfo entry(int id, int number, const std::string& prefab = {}) {
        MiniGameMetaDataInfo info;
        info.MiniGameID = id;
        info.MiniGameRewardScriptable.unlockOrder = number;
        info.miniGameData.miniGamePrefab = prefab;
        return info;
    }
    /// Starts the game with these packs due.
    static void startWith(const Names& packs) {
        IsMiniGameOff.set(false);
        skipFirstStart();
        startGame();
        auto& infos = downloader().miniGameLevelBundleData.miniGameLevelBundleDataInfos;
        infos.clear();
        for (const std::string& name : packs) infos.push_back({name, "", 20, 0});  // the lower bound counts
    }
    void finishDownload() {
        // Measures real time, not game time, so a download that hangs fails the test after 30
        // seconds and doesn't block it forever.
        const auto deadline = std::chrono::steady_clock::now() + std::chrono::seconds(30);
        while (downloader().IsMinigameIsDownloading() && std::chrono::steady_clock::now() < deadline) steps(.05);
        ASSERT_FALSE(downloader().IsMinigameIsDownloading());
    }
};

TEST_F(MinigamesTest, AMissingOrBrokenStateBecomesTheDefault) {
    MyDB::installWhenFresh();
    for (const char* stored : {"", "{\"haveNotification\": tr", "[1]", R"({"unlockOrderPlayedForFree": ["x"]})"}) {
        // Uses up the free play first. That it is available again after load shows that the broken
        // text has also replaced the state in memory, and the default is written back in its
        // place.
        minigames().PlayedMinigameForFree(1);
        SPrefs::SetString(MinigameKeys::MinigameSavePlayerpref, stored);
        minigames().load();
        EXPECT_TRUE(minigames().IsFreePlayAvalible(1)) << stored;
        EXPECT_EQ(SPrefs::GetString(MinigameKeys::MinigameSavePlayerpref), toJson(MinigameSaveData{})) << stored;
    }
}

TEST_F(MinigamesTest, TheFirstArrivalOfAnIdWinsAndDownloadedDataReplacesBuiltInData) {
    // The second entry with id 7 is dropped, and its number 4 with it. Ids 7 and 8 join the two
    // built-in mini-games, which makes four. Id 8 has the number 1 of a built-in one, so its data
    // answers for that number.
    minigames().AddBundleMiniGames({entry(7, 3, "first"), entry(7, 4), entry(8, 1, "replacement")});
    minigames().AddBundleMiniGames({entry(7, 3, "second")});
    EXPECT_EQ(minigames().TotalMinigames(), 4);
    EXPECT_EQ(minigames().LoadMinigamePrefab(3).value().miniGamePrefab, "first");
    EXPECT_EQ(minigames().LoadMinigamePrefab(1).value().miniGamePrefab, "replacement");
    EXPECT_EQ(minigames().GetMinigameInfoByUnlockOrder(1).value().unlockAtLevel, 10);
    EXPECT_FALSE(minigames().LoadMinigamePrefab(4));
    EXPECT_FALSE(minigames().GetMinigameInfo(4));
}

TEST_F(MinigamesTest, ALevelGroupAnswersOnlyForItsOwnEntries) {
    MiniGameLevelsSelector selector;
    selector.levelsData.emplace_back().dataList = {5, 12};
    // Ids count from 1, so 1 and 2 give the levels 5 and 12 of the list, while 0 and 3 lie just
    // outside it and give -1.
    for (const auto& [id, level] : {std::pair{0, -1}, {1, 5}, {2, 12}, {3, -1}})
        EXPECT_EQ(selector.GetUnlockLevelOfMiniGame(id), level) << id;
    // Chooses a second group where only the first exists, so even a valid id has no level.
    SPrefs::SetInt(MinigameKeys::MiniGameLevelGroupID, 1);
    EXPECT_EQ(selector.GetUnlockLevelOfMiniGame(1), -1);
}

TEST_F(MinigamesTest, NothingIsDownloadedOrLoadedWhileTheyAreOff) {
    startWith({"minigames1"});
    IsMiniGameOff.set(true);
    downloader().OnDownloadConfirmation();
    EXPECT_FALSE(downloader().IsMinigameIsDownloading());
    // The callback fails the test if it is called, and the step after it gives a late call the
    // time to show up.
    downloader().CheckForNewBundlesToLoad([] { ADD_FAILURE(); });
    steps(1);
}

TEST_F(MinigamesTest, AnEmptyListOfPacksIsAnsweredAtOnce) {
    startWith({});
    int answers = 0;
    downloader().CheckForNewBundlesToLoad([&] { answers++; });
    BundleDownloadManager::GetFileSize(downloader(), Names{}, [&](float) { answers++; });
    // Checked before the next step, so both answers must have come within the calls themselves.
    EXPECT_EQ(answers, 2);

    steps(1);
    state<Scenes>().load("LevelScene");
    steps(1);
    // The view must exist here, or the check that it isn't open would have nothing to look at.
    ASSERT_TRUE(CommonDownloadingProgressView::Instance);
    downloader().OnDownloadConfirmation();
    steps(1);
    EXPECT_FALSE(CommonDownloadingProgressView::Instance->isOpen());
}

TEST_F(MinigamesTest, AFailedPackEndsTheDownloadAndEarlierPacksStayUntilAReset) {
    startWith({"minigames1", "missing", "minigames2"});
    downloader().OnDownloadConfirmation();
    finishDownload();
    // The download stops at the missing pack: the first one adds two mini-games to the two
    // built-in ones, and the third is still to be fetched.
    EXPECT_EQ(minigames().TotalMinigames(), 4);
    EXPECT_EQ(downloader().GetDownloadableBundlesNames(), (Names{"missing", "minigames2"}));

    int loads = 0;
    // Keeps just the pack that has arrived, so that nothing due is missing and the loading can
    // report its end.
    downloader().miniGameLevelBundleData.miniGameLevelBundleDataInfos.resize(1);
    downloader().CheckForNewBundlesToLoad([&] { loads++; });
    steps(1);
    EXPECT_EQ(loads, 1);
    EXPECT_TRUE(downloader().GetLoadableBundlesNames().empty());

    MyDB::wasReset().raise();
    EXPECT_EQ(minigames().TotalMinigames(), 2);
    EXPECT_FALSE(downloader().IsDownloaded());
    // After the reset the pack's mini-games are gone but the pack is still on the device, so it is
    // due for loading.
    EXPECT_EQ(downloader().GetLoadableBundlesNames(), Names{"minigames1"});
}

TEST_F(MinigamesTest, APackWithoutItsRecordFailsAndIsOfferedAgain) {
    ContentBase.set("test_content");
    startWith({"truck7"});
    downloader().OnDownloadConfirmation();
    finishDownload();
    // The failed pack must not stay in the cache, or it would pass for a downloaded one at the
    // next attempt.
    EXPECT_FALSE(state<PackCache>().has("truck7"));
    EXPECT_FALSE(downloader().IsDownloaded());
}

}  // namespace
}  // namespace vantorel
