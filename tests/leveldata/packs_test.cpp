// Tests packs, from the content server to the lookups of assets. The build makes truck6 from tests/content/.
#include "core/platform.h"
#include "core/progress/game_data_save.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engine/assets/media.h"
#include "engine/motion/animator.h"
#include "engine/platform/storage.h"
#include "engine/scene/world.h"
#include "leveldata/content/bundle_download_manager.h"
#include "leveldata/content/my_asset_bundle_file_size.h"
#include "leveldata/content/truck_update_check.h"
#include "leveldata/content/truck_updates_data.h"
#include "leveldata/packs_fixture.h"
#include "leveldata/truck_packs.h"

namespace vantorel {
namespace {

namespace fs = std::filesystem;

/// A second version of truck6, with another dish, template and picture, and without the sound.
const std::vector<ZipEntry> Update{
    {"data/menus/truck_6.xml", R"(<menu><item ItemID="Crepe"/><dish ItemCode="1" items="Crepe"/></menu>)"},
    {"templates/test_sign.xml", R"(<object><object id="Crepe"/></object>)"},
    {"art/test_sign.svg", R"(<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 90 40"></svg>)"},
};

struct Prize {
    int coins = 0;
    RECORD(Prize, coins)
};
// The asset is later asked for as "prize", the file's name without its folder and ending.
const ZipEntry PrizeFile{"data/prize.json", R"({"coins": 7})"};

struct Packs : PacksTest {
    // The time given to steps must cover the whole transfer, because the result is read straight
    // afterwards.
    TransferError download(int truck) {
        const Transfer transfer = AssetBundleDownloader::queueTruck(truck);
        steps(2);
        return transfer.result().error;
    }

    // Looks the truck up in every way the game does: availability, menu, template, picture and
    // sound. The picture's width tells the versions apart, as the update's viewBox is 90 wide and
    // the first version's picture 200.
    static void expectTruck(const std::string& item, float pictureWidth, bool hasSound) {
        EXPECT_TRUE(service<TruckPacks>().IsAvailableInLocal(6));
        const TruckMenu* menu = TruckMenu::Load(6);
        // This leaves only the helper, not the calling test, but it keeps the next line from using
        // a null menu.
        ASSERT_TRUE(menu);
        EXPECT_TRUE(menu->item(item));
        EXPECT_TRUE(create("test_sign", world().kept()).find(item));
        EXPECT_EQ(pictures().get("test_sign").size.x, pictureWidth);
        EXPECT_EQ(sounds().has("test_bell"), hasSound);
    }
    static void expectFirstVersion() { expectTruck("Donut", 200, true); }
    static void expectUpdate() { expectTruck("Crepe", 90, false); }
};

TEST_F(Packs, ADownloadedTruckIsFoundLikeABuiltInOneAlsoAfterARestart) {
    // Stays false for the whole test, so the download below must succeed without regard to this
    // flag.
    platform().online = false;
    EXPECT_TRUE(service<TruckPacks>().isPublished(6));
    // Truck 8 has no pack, so the tests below use it for a download that must fail.
    EXPECT_FALSE(service<TruckPacks>().isPublished(8));
    EXPECT_FALSE(service<TruckPacks>().IsAvailableInLocal(6));
    EXPECT_FALSE(TruckMenu::Load(6));
    EXPECT_FALSE(pictures().has("test_sign"));
    EXPECT_FALSE(sounds().has("test_bell"));

    ASSERT_EQ(download(6), TransferError::None);
    expectFirstVersion();

    restart();
    expectFirstVersion();
    // The version is kept in the preferences, so it must have survived the restart together with
    // the pack.
    EXPECT_EQ(SPrefs::GetInt("UpdateVersionString6"), TruckUpdatesData::versionOf(6));
    EXPECT_FALSE(AssetBundleDownloader::IsAvailableInLocal(3));
}

TEST_F(Packs, AnUpdateReplacesWhatWasCachedAndOldReferencesStayValid) {
    ASSERT_EQ(download(6), TransferError::None);
    expectFirstVersion();
    // Both references are taken before the update and read after it. They must go on showing the
    // first version, although new lookups already give the second.
    const TruckMenu& oldMenu = *TruckMenu::Load(6);
    const Picture& oldPicture = pictures().get("test_sign");
    // Looks the status up anew at each call, since the update changes which items the truck has.
    // It is -1 while no menu knows the Crepe, and 0 once the update brings it.
    const auto upgradeStatus = [] { return state<GameDataSave>().GetUpgradeData(6)->GetUpgradeStatus("Crepe"); };
    EXPECT_EQ(upgradeStatus(), -1);

    publish("truck6", zip(Update));
    ASSERT_EQ(download(6), TransferError::None);
    expectUpdate();
    EXPECT_EQ(upgradeStatus(), 0) << "the player can upgrade it at once";
    EXPECT_TRUE(oldMenu.item("Donut"));
    EXPECT_EQ(oldPicture.size.x, 200);

    // The checks before this could still be met from memory, while those after it need the update
    // on disk.
    restart();
    expectUpdate();
}

TEST_F(Packs, ARefusedOrCutUpdateLeavesTheOldPack) {
    ASSERT_EQ(download(6), TransferError::None);
    // No case may create this path. The absolute entry and the link both point at it directly.
    const std::string good = zip(Update), outside = save.path / "outside";
    const PackInfo info = packInfoOf(good);
    std::string flipped = good;
    flipped[10] ^= 1;  // in a file's time, so only the hash shows it
    // Adds one bad entry to an otherwise good update, so that only this entry can be the reason
    // for the refusal.
    const auto updateWith = [](const ZipEntry& entry) {
        std::vector<ZipEntry> entries = Update;
        entries.push_back(entry);
        return zip(entries);
    };

    // Where no listing is given, size and hash match the bytes, so the refusal has to come from
    // reading the archive itself. For example, the truncated pack is listed with its shortened
    // size, but has lost the end record that a zip file needs.
    const struct {
        const char* name;
        std::string bytes;
        std::optional<PackInfo> listed = {};  // by default the list matches the bytes
        TransferError error = TransferError::Damaged;
    } cases[] = {
        {"smaller than listed", good, PackInfo{info.size + 1, info.sha256}},
        {"larger than listed", good, PackInfo{info.size - 1, info.sha256}, TransferError::TooLarge},
        {"flipped byte", flipped, info},
        {"truncated", good.substr(0, good.size() - 30)},
        {"no files", zip({})},
        {"absolute path", updateWith({outside, "x"})},
        {"parent folder", updateWith({"../../../../outside", "x"})},
        {"link", updateWith({"data/link", outside, true})},
        {"too large when unpacked", updateWith({"data/large", std::string(1'000'000, 'x'), false, 200})},
        {"cut", good, info, TransferError::Connection},
    };
    // Each case relies on the one before it having left the first version in place, as the pack is
    // downloaded only once, ahead of the loop.
    for (const auto& [name, bytes, listed, error] : cases) {
        SCOPED_TRACE(name);
        publish("truck6", bytes, listed);
        // Set anew for each case, so that only the last one, with good bytes and a matching
        // listing, loses its connection.
        scriptedContentServer().cutsFiles = error == TransferError::Connection;
        EXPECT_EQ(download(6), error);
        EXPECT_FALSE(fs::exists(outside));
        // A refused update must not leave its partly unpacked files behind either.
        EXPECT_FALSE(fs::exists(save.path / "packs/new/truck6"));
        expectFirstVersion();
        // Checking on both sides of the restart covers the assets in memory as well as the pack on
        // disk.
        restart();
        expectFirstVersion();
    }
}

TEST_F(Packs, AKillBetweenTheTwoRenamesOfAnUpdateLeavesTheOldPack) {
    ASSERT_EQ(download(6), TransferError::None);
    // Builds by hand what such a kill leaves on disk: the old pack is already set aside and
    // nothing has taken its place in the installed folder. The next start has to bring it back.
    fs::create_directories(save.path / "packs/old");
    fs::rename(save.path / "packs/installed/truck6", save.path / "packs/old/truck6");
    restart();
    expectFirstVersion();
}

TEST_F(Packs, QuickDownloadsWaitTheirTurnAndAreEachAnsweredOnce) {
    std::vector<std::pair<int, bool>> answers;
    // The second request for truck 6 comes last, but is answered together with the first, as both
    // wait for the same pack. That is why truck 8 is the last answer below.
    for (int truck : {6, 8, 6})
        AssetBundleDownloader::DownloadTruck(truck, {}, {},
                                             [&, truck](bool arrived) { answers.emplace_back(truck, arrived); });
    steps(4);
    EXPECT_EQ(answers, (std::vector<std::pair<int, bool>>{{6, true}, {6, true}, {8, false}}));
    // A failed download must not record a version, or the truck would look up to date.
    EXPECT_EQ(SPrefs::GetInt("UpdateVersionString8"), 0);
}

TEST_F(Packs, ALoadFetchesItsPackAndIsAnsweredAlsoWhenItFails) {
    std::vector<bool> found;
    // Generic, because the loads hand over different asset types. Only whether there was an asset
    // is noted.
    const auto note = [&](const auto* asset) { found.push_back(asset != nullptr); };
    for (int truck : {6, 8}) {
        // Nothing has downloaded the pack yet, so this load must fetch it first. The second load
        // then shares it.
        AssetBundleDownloader::LoadFromCacheTruck(truck, note);
        AssetBundleDownloader::LoadFromCacheTruckUpgrades(truck, note);
        steps(1);
    }
    // Truck 6 is there by now, so the null answer comes from the name alone and makes the fifth
    // entry below.
    AssetBundleDownloader::TestDownLoadFromCache<ObjectTemplate>(AssetBundleDownloader::GetURL(6), "missing", note);
    steps(1);
    EXPECT_EQ(found, (std::vector{true, true, false, false, false}));
    EXPECT_TRUE(AssetBundleDownloader::isReady(6));
}

TEST_F(Packs, TheBuildEventsPackGivesItsRecordsTemplatesAndAnimations) {
    // Only the clip's length differs between two of these packs, so the length shows which one an
    // animator plays.
    const auto packWithClipOf = [](const std::string& seconds) {
        return zip({PrizeFile,
                    {"templates/area.xml", R"(<object><Animator animation="area" state="Grow"/></object>)"},
                    {"animations/area.xml", R"(<animation><clip name="Grow" length=")" + seconds +
                                                R"("><part scale="1 2"/></clip></animation>)"}});
    };
    publish("buildevent", packWithClipOf("3"));
    int coins = 0;
    std::string area;
    AssetBundleDownloader::LoadFromCacheBuildEvent<Prize>("prize", [&](auto* prize) { coins = prize->coins; });
    // Keeps just the template's name, from which both versions of the object are created below.
    AssetBundleDownloader::LoadFromCacheBuildEvent<ObjectTemplate>("area", [&](auto* found) { area = found->name; });
    steps(1);
    EXPECT_EQ(coins, 7);
    EXPECT_EQ(create(area, world().kept()).need<Animator>().length("Grow"), 3);

    publish("buildevent", packWithClipOf("5"));
    // Replaces the pack without another load. The next object made from the same template must get
    // the new clip, so a cached animation of the old pack may not be used again.
    state<PackCache>().download("buildevent");
    steps(1);
    EXPECT_EQ(create(area, world().kept()).need<Animator>().length("Grow"), 5);
}

TEST_F(Packs, ProgressRisesAndReachesOneOnlyWhenTheTruckIsThere) {
    // An instant transfer would give no values between 0 and 1 to check.
    scriptedContentServer().duration = 1;
    Image& bar = world().kept().add("Bar").add<Image>();
    // The cut download comes first, while the truck is still missing. After a whole one the truck
    // would be there from the start, and no value below 1 could be right.
    for (const bool isCut : {true, false}) {
        scriptedContentServer().cutsFiles = isCut;
        std::vector<float> reported;
        AssetBundleDownloader::DownloadTruck(6, &bar, [&](float part) {
            // Compared at every report, so a 1 that comes before the pack is installed fails, and
            // so does a smaller value after it.
            EXPECT_EQ(part == 1, AssetBundleDownloader::IsAvailableInLocal(6));
            reported.push_back(part);
        });
        steps(3);
        EXPECT_TRUE(std::ranges::is_sorted(reported));
        EXPECT_GT(std::ranges::count_if(reported, [](float part) { return part > 0 && part < 1; }), 20);
        // A cut transfer stops about halfway, and the bar has to stay there rather than fill up or
        // go back to empty.
        EXPECT_NEAR(bar.amount, isCut ? .5 : 1, .05);
    }
}

TEST_F(Packs, ARemovedPackAndThoseOfAResetSaveStayGone) {
    // One removes the single pack, the other announces that the whole save was reset. Each starts
    // from a fresh download.
    const std::function<void()> removals[] = {[] { state<PackCache>().remove("truck6"); },
                                              [] { MyDB::wasReset().raise(); }};
    for (const auto& remove : removals) {
        ASSERT_EQ(download(6), TransferError::None);
        expectFirstVersion();
        remove();
        EXPECT_FALSE(TruckMenu::Load(6));
        EXPECT_FALSE(pictures().has("test_sign"));
        restart();
        // Truck 7 was never downloaded in this test, so it is listed beside the removed one.
        EXPECT_EQ(AssetBundleDownloader::missingTrucks(), (std::vector{6, 7}));
        EXPECT_FALSE(AssetBundleDownloader::IsAvailableInLocal(6));
    }
}

TEST_F(Packs, APackWithADamagedFileIsMissingAtTheNextStart) {
    ASSERT_EQ(download(6), TransferError::None);
    // An element that is never closed isn't valid XML. The file changes behind the running game's
    // back, so only the next start can notice it.
    ASSERT_TRUE(writeFile(game->options.data / "packs/installed/truck6/data/menus/truck_6.xml", "<menu>"));
    restart();
    EXPECT_FALSE(AssetBundleDownloader::IsAvailableInLocal(6));
    ASSERT_EQ(download(6), TransferError::None);
    expectFirstVersion();
}

TEST_F(Packs, APackIsReadyWithoutADownloadWhenItsSourcesAreUsed) {
    const TempFolder project;  // has the real assets, and the tests' packs in the place of the real ones
    GameOptions options = wholeGameOptions(save.path);
    fs::copy(options.assets, project.path / "assets", fs::copy_options::recursive);
    // The link's target must be absolute, as a relative one would be resolved from the folder that
    // holds the link.
    fs::create_directory_symlink(fs::absolute(options.assets / "../tests/content"), project.path / "content");
    options.assets = project.path / "assets";
    // Replaces the fixture's game, so the setting and the start calls below have to be made again
    // for the new one.
    game.emplace(options);
    IsLoadBundleFromLocal.set(true);
    scriptedContentServer();
    startCore();
    startLevelData();

    EXPECT_TRUE(TruckMenu::Load(6));
    EXPECT_EQ(pictures().get("test_sign").size.x, 200);
    EXPECT_TRUE(AssetBundleDownloader::isReady(6));
    EXPECT_FALSE(TruckUpdateCheck::isOutdated(6));
    EXPECT_EQ(download(6), TransferError::None);
    // The download above reports success, yet the server must never have been asked for the pack.
    EXPECT_EQ(std::ranges::count(scriptedContentServer().requested, contentUrl("truck6")), 0);
    // Removing affects the cache alone. The menu still loads, as it comes from the project's
    // sources.
    state<PackCache>().remove("truck6");
    EXPECT_TRUE(TruckMenu::Load(6));
}

TEST_F(Packs, SizesAddUpOverTheMissingTrucksOrTheGivenAddresses) {
    auto& files = scriptedContentServer().files;
    files[contentUrl("truck6")] = std::string(1'234'000, 'x');
    files[contentUrl("truck7")] = std::string(506'000, 'x');
    std::vector<float> totals;
    // Answers once for each missing truck with the running total, hence two totals. The first is
    // 1'234'000 bytes, or 1.23 after rounding to two decimals in millions, and with 506'000 more
    // it becomes 1.74.
    MyAssetBundleFileSize::GetAllAreaSize(lastingHost(), [&](float total, int) { totals.push_back(total); });
    steps(1);
    ASSERT_EQ(totals.size(), 2);
    EXPECT_FLOAT_EQ(totals[0], 1.23f);
    EXPECT_FLOAT_EQ(totals[1], 1.74f);

    // An unknown address gives a tiny negative total, which stays distinct from the 0 of an empty
    // list.
    const std::pair<std::vector<std::string>, float> cases[] = {
        {{}, 0}, {{contentUrl("missing")}, -1e-6f}, {{contentUrl("truck6"), contentUrl("truck7")}, 1.74f}};
    for (const auto& [urls, expected] : cases) {
        totals.clear();
        BundleDownloadManager::GetFileSize(lastingHost(), urls, [&](float total) { totals.push_back(total); });
        // With no addresses there is nothing to wait for, so the answer must come within the call
        // itself.
        if (!urls.empty()) steps(1);
        ASSERT_EQ(totals.size(), 1);
        EXPECT_FLOAT_EQ(totals[0], expected);
    }
}

TEST_F(Packs, AProcessSucceedsOnlyWithItsRecordAndLoadsACachedPackOffline) {
    const auto start = [](const std::string& url, const std::string& record) {
        return state<BundleDownloadManager>().CheckForDownloadFromURL<Prize>(url, record);
    };
    const std::string url = contentUrl("prizes");
    publish("prizes", zip({PrizeFile}));
    ScriptedContentServer& server = scriptedContentServer();
    // Without an address no process is made at all, unlike a process that starts and then fails.
    EXPECT_FALSE(start("", "prize"));

    server.duration = 2;
    const auto cutOff = start(url, "prize");
    steps(3);
    EXPECT_EQ(cutOff->downloadProcessState, DownloadProcessState::DOWNLOADING);
    // The connection goes while the first process is still downloading, so that one fails. A new
    // start is refused, since nothing has been cached yet.
    server.offline = true;
    steps(1);
    EXPECT_FALSE(start(url, "prize"));

    server.offline = false;
    // The pack itself arrives, but has no record of this name. The process fails and still leaves
    // the pack in the cache, which the offline start at the end needs.
    const auto withoutRecord = start(url, "other");
    steps(5);
    for (const auto& failed : {cutOff, withoutRecord}) {
        EXPECT_TRUE(failed->isDone);
        EXPECT_EQ(failed->downloadProcessState, DownloadProcessState::FAILED);
        // A failed process must not look finished to a progress bar, even if its file arrived
        // completely.
        EXPECT_LT(failed->progress, 1);
    }

    server.offline = true;
    const auto cached = start(url, "prize");
    steps(1);
    ASSERT_EQ(cached->downloadProcessState, DownloadProcessState::SUCCESS);
    EXPECT_EQ(cached->bundleLoadResult->coins, 7);
    EXPECT_EQ(cached->progress, 1);
}

}  // namespace
}  // namespace vantorel
