// Importing the save of an old release, and a tester's jump to another level. Both are a single write.
#include "progression/keys/level_jump.h"

#include <gtest/gtest.h>

#include "core/progress/game_data_save.h"
#include "core/progress/truck_table.h"
#include "core/service.h"
#include "core/start.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engine/script/script.h"
#include "leveldata/start.h"
#include "progression/keys/game_keys.h"
#include "progression/keys/keys_of_active_truck.h"
#include "progression/keys/truck_unlock.h"
#include "progression/start.h"
#include "support/game_test.h"
#include "support/kill_count.h"
#include "support/killed_rewrite.h"

using namespace vantorel;

namespace {

int stored(const char* key) { return SPrefs::GetInt(key); }

GameOptions in(const std::filesystem::path& folder) {
    GameOptions options;
    options.data = folder;
    return options;
}

// Expects a Game to exist already. An old save is imported in here, so it has to be in the folder
// before this call.
void start() {
    startCore();
    startLevelData();
    startProgression();
}

/// Leaves a save as an old release did: plain entries, and no other file.
void writeOldSave(const std::filesystem::path& folder, const std::map<std::string, std::string>& entries) {
    Preferences save(folder / "save");
    for (const auto& [key, value] : entries) save.set(key, value);
}

const std::map<std::string, std::string> AtLevel12 = {{"LastHighestLevelUnlocked", "12"},
                                                      {"GameTotalCoins", "640"},
                                                      {"GameTotalDiamonds", "31"},
                                                      {"CandyBooster", "4"},
                                                      {"LastAchivedPos", "3"},
                                                      {"TwoXBoosters", "1"},
                                                      {"MusicVolume", "0"}};

// Has no game of its own, unlike LevelJump below, because the old save must be written before the
// first game opens the folder.
struct OldSaveTest : TempFolder, testing::Test {};
struct LevelJump : GameTest {
    LevelJump() { start(); }
};

/// Each level up to this one is won up to its key, and no further.
void expectKeysUpTo(int level) {
    auto& progress = state<GameDataSave>();
    const auto& trucks = service<TruckTable>();
    for (int won = 1; won <= level; won++)
        EXPECT_EQ(progress.GetTruckData(trucks.truckOf(won))->GetLevelStatus(won), GameKeys::keySubLevel(won)) << won;
    EXPECT_EQ(progress.GetTruckData(trucks.truckOf(level + 1))->GetLevelStatus(level + 1), 0);
    EXPECT_EQ(stored(DBKeys::BoxKeyCounter), level);
}

}  // namespace

TEST_F(OldSaveTest, ArrivesOnceWithItsProgressAndStocks) {
    writeOldSave(path, AtLevel12);
    // The first start imports the save, and the second must find the result without importing
    // again.
    for (int start = 0; start < 2; start++) {
        Game game(in(path));
        ::start();
        EXPECT_EQ(stored(DBKeys::LastHighestLevelUnlocked), 12);
        // Not an entry of the old save: it follows from the unlocked level, 12 - 1.
        EXPECT_EQ(stored(DBKeys::LastHighestLevelCompleted), 11);
        EXPECT_EQ(stored(DBKeys::LastTruckUnlocked), 2);
        EXPECT_EQ(stored(DBKeys::TotalKeysToCollect), 30);
        expectKeysUpTo(11);
        // The old save has no lives either, so a full set is expected.
        EXPECT_EQ(stored(DBKeys::LifeStorage), 5);
        EXPECT_EQ(SPrefs::GetFloat(DBKeys::MusicVolume), 1);
        // The first round ends by setting 650. A second import would bring back the old 640.
        EXPECT_EQ(stored(DBKeys::GameTotalCoins), start ? 650 : 640);
        EXPECT_EQ(stored(DBKeys::GameTotalDiamonds), 31);
        // Stocks arrive under new names: the old entry was called CandyBooster.
        EXPECT_EQ(stored(DBKeys::CandyBoosterStorage), 4);
        EXPECT_EQ(stored(DBKeys::LastAchivedPos), 3);
        EXPECT_EQ(stored("CandyBoosterStorageLimit"), 3);
        EXPECT_EQ(stored(DBKeys::TwoXBoosterStorage), 1);
        EXPECT_EQ(stored(DBKeys::MagicBoosterStorage), 0);  // the old save had none
        EXPECT_EQ(state<SaveFiles>().problem(), SaveProblem::None);
        MyDB::SETDATA(DBKeys::GameTotalCoins, 650);
        EXPECT_EQ(game.errors(), 0);
    }
}

TEST_F(OldSaveTest, FewLevelsAreNotImportedAndTooManyAreLowered) {
    struct Case {
        const char* old;
        int now;
    };
    // Level 6 is the first that is imported. Below it, or with text that is no number, the player
    // begins anew at level 1; above the last level the number is lowered to 820.
    for (const auto& [old, now] : {Case{"5", 1}, Case{"6", 6}, Case{"99999", 820}, Case{"junk", 1}}) {
        SCOPED_TRACE(old);
        // Each case needs an empty folder, since the import of one would otherwise be found by the
        // next.
        const TempFolder folder;
        writeOldSave(folder.path, {{"LastHighestLevelUnlocked", old}, {"GameTotalCoins", "7"}});
        Game game(in(folder.path));
        start();
        // Gives the starting stock to a new player, but must leave an imported one alone: 800
        // coins for the former, the old 7 for the latter.
        MyDB::installWhenFresh();
        EXPECT_EQ(stored(DBKeys::LastHighestLevelUnlocked), now);
        EXPECT_EQ(stored(DBKeys::GameTotalCoins), now > 1 ? 7 : 800);
        // An import takes the plain entries away, while a save that wasn't imported keeps them.
        EXPECT_EQ(SPrefs::plainPreferences().has("GameTotalCoins"), now == 1);
    }
}

TEST_F(OldSaveTest, AnEncryptedSaveWithoutItsKeyIsStillDamaged) {
    // The hashed name marks an encrypted save. It must be reported as lost, neither taken for an
    // old plain one nor silently replaced by a new player.
    writeOldSave(path, {{Cryptor::Hash("LastHighestLevelUnlocked"), "uJD2pvIbBbw752dT0oucsQ=="}});
    Game game(in(path));
    EXPECT_EQ(state<SaveFiles>().problem(), SaveProblem::Lost);
}

/// For a long run: KILLS=50 ./test KilledRewrite
TEST(KilledRewrite, AnImportIsOneWrite) {
    const TempFolder old;
    writeOldSave(old.path, AtLevel12);
    expectOldOrNewSave(old.path, killCount(12), [](const auto& folder, const auto& begin) {
        Game game(in(folder));
        // The import is part of the start, so the time for kills has to begin before it. In the
        // level jump below it begins after the start, which leaves the jump as the only write to
        // interrupt.
        begin();
        start();
        game.step(0);
    });
}

TEST(KilledRewrite, ALevelJumpIsOneWrite) {
    const TempFolder old;
    {
        Game game(in(old.path));
        start();
        JumpToLevel(9);
    }
    expectOldOrNewSave(old.path, killCount(12), [](const auto& folder, const auto& begin) {
        Game game(in(folder));
        start();
        game.step(0);
        begin();
        JumpToLevel(45);
        game.step(0);
    });
}

TEST_F(LevelJump, TheNextTruckBeginsWithoutItsKeys) {
    JumpToLevel(10);
    state<KeysOfActiveTruck>().CollectActiveKey(1, 10);  // the truck is complete, and the next one not yet unlocked
    JumpToLevel(13);
    // The jump to 13 counts level 12 as won, so its key is already collected and the key of level
    // 13 is the first one open.
    EXPECT_FALSE(state<KeysOfActiveTruck>().IsKeyAvailableOnLevel(2, 12));
    EXPECT_TRUE(state<KeysOfActiveTruck>().IsKeyAvailableOnLevel(2, 13));
}

TEST_F(LevelJump, AJumpBackTakesAwayLaterStarsAndKeys) {
    JumpToLevel(45);
    expectKeysUpTo(44);
    for (const int level : {35, 5, 1}) {
        JumpToLevel(level);
        EXPECT_EQ(stored(DBKeys::LastHighestLevelUnlocked), level);
        expectKeysUpTo(level - 1);
        // Keys left over from the higher level could make a truck look complete. The check for
        // missing keys mustn't bring them back either, hence the second look.
        EXPECT_FALSE(CheckForNewTruckUnlock());
        CheckForMissingKeys();  // as on each arrival on the map
        EXPECT_FALSE(CheckForNewTruckUnlock());
    }
}

TEST_F(LevelJump, AScriptReachesNoLevelBehindTheLast) {
    // The last level is 820. Reaching 821 stands for having won them all, and anything beyond it
    // or below 1 is refused.
    state<ScriptCommands>().run("reach 821");
    EXPECT_EQ(stored(DBKeys::LastHighestLevelUnlocked), 821) << "all levels are won";
    for (const char* line : {"reach 822", "reach 0"}) EXPECT_THROW(state<ScriptCommands>().run(line), ScriptError);
}
