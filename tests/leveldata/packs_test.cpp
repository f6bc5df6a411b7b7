// Tests packs, from the content server to the lookups of assets. The build makes truck6 from tests/content/.
#include <archive.h>
#include <archive_entry.h>

#include "core/platform.h"
#include "core/start.h"
#include "core/store/my_db.h"
#include "engine/assets/media.h"
#include "engine/base/thread_pool.h"
#include "engine/platform/storage.h"
#include "engine/scene/world.h"
#include "leveldata/content/asset_bundle_downloader.h"
#include "leveldata/content/pack_cache.h"
#include "leveldata/content/scripted_content_server.h"
#include "leveldata/start.h"
#include "leveldata/truck_packs.h"
#include "support/whole_game_test.h"

namespace vantorel {
namespace {

namespace fs = std::filesystem;

struct Entry {
    std::string name, content;  // the content of a link is its target
    bool isLink = false;
};

std::string zip(const std::vector<Entry>& entries) {
    std::string bytes(1 << 20, '\0');
    size_t used = 0;
    archive* writer = archive_write_new();
    archive_write_set_format_zip(writer);
    archive_write_set_bytes_in_last_block(writer, 1);
    archive_write_open_memory(writer, bytes.data(), bytes.size(), &used);
    for (const Entry& each : entries) {
        archive_entry* entry = archive_entry_new();
        archive_entry_set_pathname(entry, each.name.c_str());
        archive_entry_set_mode(entry, (each.isLink ? AE_IFLNK : AE_IFREG) | 0644);
        if (each.isLink) archive_entry_set_symlink(entry, each.content.c_str());
        EXPECT_EQ(archive_write_header(writer, entry), ARCHIVE_OK);
        if (!each.isLink) archive_write_data(writer, each.content.data(), each.content.size());
        archive_entry_free(entry);
    }
    archive_write_free(writer);
    bytes.resize(used);
    return bytes;
}

/// A second version of truck6, with another dish, template and picture, and without the sound.
const std::vector<Entry> Update{
    {"data/menus/truck_6.xml", R"(<menu><item ItemID="Crepe"/><dish ItemCode="1" items="Crepe"/></menu>)"},
    {"templates/test_sign.xml", R"(<object><object id="Crepe"/></object>)"},
    {"art/test_sign.svg", R"(<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 90 40"></svg>)"},
};

struct Packs : testing::Test {
    TempFolder save;
    std::optional<Game> game;

    Packs() { restart(); }
    void TearDown() override { EXPECT_EQ(game->errors(), 0) << testing::PrintToString(game->errorTexts()); }

    void restart() {
        if (game) TearDown();
        game.emplace(wholeGameOptions(save.path));
        ContentBase.set("test_content");
        startCore();
        startLevelData();
    }
    void steps(int seconds) {
        for (int frame = 0; frame < seconds * 60; frame++) {
            state<ThreadPool>().finish();
            game->step(1. / 60);
        }
    }
    TransferError download(int truck) {
        const Transfer transfer = AssetBundleDownloader::queueTruck(truck);
        steps(2);
        return transfer.result().error;
    }
    static void publish(const std::string& name, const std::string& bytes, const PackInfo& listed) {
        scriptedContentServer().files[contentUrl(name)] = bytes;
        scriptedContentServer().files[contentUrl("packs.json")] = toData(PackList{{name, listed}}).toJson();
    }

    static void expectTruck(const std::string& item, float pictureWidth, bool hasSound) {
        EXPECT_TRUE(service<TruckPacks>().IsAvailableInLocal(6));
        const TruckMenu* menu = TruckMenu::Load(6);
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
    platform().online = false;
    EXPECT_TRUE(service<TruckPacks>().IsPublished(6));
    EXPECT_FALSE(service<TruckPacks>().IsPublished(7));
    EXPECT_FALSE(service<TruckPacks>().IsAvailableInLocal(6));
    EXPECT_FALSE(TruckMenu::Load(6));
    EXPECT_FALSE(pictures().has("test_sign"));
    EXPECT_FALSE(sounds().has("test_bell"));

    ASSERT_EQ(download(6), TransferError::None);
    expectFirstVersion();

    restart();
    expectFirstVersion();
    EXPECT_EQ(MyDB::GetIntData("UpdateVersionString6"), 2);
    EXPECT_FALSE(AssetBundleDownloader::IsAvailableInLocal(3));
}

TEST_F(Packs, AnUpdateReplacesWhatWasCachedAndOldReferencesStayValid) {
    ASSERT_EQ(download(6), TransferError::None);
    expectFirstVersion();
    const TruckMenu& oldMenu = *TruckMenu::Load(6);
    const Picture& oldPicture = pictures().get("test_sign");

    publish("truck6", zip(Update), packInfoOf(zip(Update)));
    ASSERT_EQ(download(6), TransferError::None);
    expectUpdate();
    EXPECT_TRUE(oldMenu.item("Donut"));
    EXPECT_EQ(oldPicture.size.x, 200);

    restart();
    expectUpdate();
}

TEST_F(Packs, ARefusedOrCutUpdateLeavesTheOldPack) {
    ASSERT_EQ(download(6), TransferError::None);
    const std::string good = zip(Update), outside = save.path / "outside";
    const PackInfo info = packInfoOf(good);
    std::string flipped = good;
    flipped[10] ^= 1;  // in a file's time, so only the hash shows it
    const auto updateWith = [](const Entry& entry) {
        std::vector<Entry> entries = Update;
        entries.push_back(entry);
        return zip(entries);
    };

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
        {"cut", good, info, TransferError::Connection},
    };
    for (const auto& [name, bytes, listed, error] : cases) {
        SCOPED_TRACE(name);
        publish("truck6", bytes, listed.value_or(packInfoOf(bytes)));
        scriptedContentServer().cutsFiles = error == TransferError::Connection;
        EXPECT_EQ(download(6), error);
        EXPECT_FALSE(fs::exists(outside));
        EXPECT_FALSE(fs::exists(save.path / "packs/new/truck6"));
        expectFirstVersion();
        restart();
        expectFirstVersion();
    }
}

TEST_F(Packs, AKillBetweenTheTwoRenamesOfAnUpdateLeavesTheOldPack) {
    ASSERT_EQ(download(6), TransferError::None);
    fs::create_directories(save.path / "packs/old");
    fs::rename(save.path / "packs/installed/truck6", save.path / "packs/old/truck6");
    restart();
    expectFirstVersion();
}

TEST_F(Packs, QuickDownloadsWaitTheirTurnAndAreEachAnsweredOnce) {
    std::vector<std::pair<int, bool>> answers;
    for (int truck : {6, 7, 6})
        AssetBundleDownloader::DownloadTruck(truck, {}, {},
                                             [&, truck](bool arrived) { answers.emplace_back(truck, arrived); });
    steps(4);
    EXPECT_EQ(answers, (std::vector<std::pair<int, bool>>{{6, true}, {6, true}, {7, false}}));
    EXPECT_EQ(MyDB::GetIntData("UpdateVersionString7"), 0);
}

TEST_F(Packs, ALoadFetchesItsPackAndIsAnsweredAlsoWhenItFails) {
    std::vector<bool> found;
    const auto note = [&](const auto* asset) { found.push_back(asset != nullptr); };
    for (int truck : {6, 7}) {
        AssetBundleDownloader::LoadFromCacheTruck(truck, note);
        AssetBundleDownloader::LoadFromCacheTruckUpgrades(truck, note);
        steps(1);
    }
    AssetBundleDownloader::TestDownLoadFromCache<ObjectTemplate>(AssetBundleDownloader::GetURL(6), "missing", note);
    steps(1);
    EXPECT_EQ(found, (std::vector{true, true, false, false, false}));
}

}  // namespace
}  // namespace vantorel
