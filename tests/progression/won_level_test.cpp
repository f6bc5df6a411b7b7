/*
 * Plays through what happens after a won level: payment, progress, keys and the opening of the
 * next truck. `win` prepares the player's script and the stored last level as if the part had just
 * been played, then runs the steps of `LevelWon`. Their effects are read from the stored
 * preferences, the balances and `KeysOfActiveTruck`. The fixture must install the database and
 * start the level data before the progression, because these supply its tables and starting
 * values.
 */
#include "core/progress/game_data_save.h"
#include "core/progress/truck_table.h"
#include "core/session/always_alive_script.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engine/scene/world.h"
#include "leveldata/start.h"
#include "progression/ending/level_won.h"
#include "progression/keys/game_keys.h"
#include "progression/keys/keys_of_active_truck.h"
#include "progression/keys/truck_unlock.h"
#include "progression/lives/heart_refill_timer.h"
#include "progression/progress_keys.h"
#include "progression/start.h"
#include "progression/truck_level_configs.h"
#include "support/game_test.h"

using namespace vantorel;

namespace {

struct WonLevelTest : GameTest {
    WonLevelTest() {
        MyDB::installWhenFresh();
        startLevelData();
        startProgression();
        world().scene().add("Player").add<AlwaysAliveScript>();
    }
    int stored(const char* key) { return SPrefs::GetInt(key); }

    /// Runs the steps of a win, except for the popup.
    void win(int level, int subLevel, int coins = 10) {
        AlwaysAliveScript& player = *AlwaysAliveScript::instance;
        // Whether the part has a key is looked up in the level data, so the keys gathered in these
        // tests follow the real levels.
        player.SetCurrentLevelInfo({.ThiscurrentLevel = level,
                                    .SubLevel = subLevel,
                                    .ThisContainsKey = GameKeys::HasKeyLevel(level, subLevel)});
        SPrefs::SetInt(DBKeys::LastPlayedLevel, level);
        const int truck = service<TruckTable>().truckOf(level);
        // Each win also pays one diamond.
        const WonLevel won{truck, level, subLevel, player.ThisContainsKey, coins, 1, false, false, false, play};
        state<LevelWon>().run(LevelWonPlace::Payment, LevelWonPlace::WinSignal, won);
    }
    void winAll(int truck) {
        const auto [first, last] = service<TruckTable>().levels(truck);
        for (int level = first; level <= last; level++)
            for (int subLevel = 1; subLevel <= 3; subLevel++) win(level, subLevel);
    }

    GameController play;
};

}  // namespace

TEST_F(WonLevelTest, PaysAndOpensTheNextLevel) {
    win(1, 1, 40);
    // A fresh database starts with 800 coins and 50 diamonds, to which 40 coins and 1 diamond are
    // added.
    EXPECT_EQ(MyDB::GetRewardData(RewardType::Coin), 840);
    EXPECT_EQ(MyDB::GetRewardData(RewardType::Diamond), 51);
    EXPECT_EQ(stored(DBKeys::LastHighestLevelUnlocked), 2);
    EXPECT_EQ(stored(DBKeys::BoxKeyCounter), 1);
    // Gives the level whose key was won and still waits to be collected.
    EXPECT_EQ(state<KeysOfActiveTruck>().IsAnyKeyActiveThenGet(), 1);
    EXPECT_EQ(state<GameDataSave>().GetTruckData(1)->GetLevelStatus(1), 1);

    win(2, 1);
    // The key of level 1 was in its first part, so this win leaves the key count at 2.
    win(1, 2);  // an older one changes no progress
    EXPECT_EQ(stored(DBKeys::LastHighestLevelUnlocked), 3);
    EXPECT_EQ(stored(DBKeys::LastHighestLevelCompleted), 2);
    EXPECT_EQ(stored(DBKeys::BoxKeyCounter), 2);
}

TEST_F(WonLevelTest, TheLastKeyOpensTheNextTruck) {
    for (int truck = 1; truck <= 5; truck++) {
        const auto [first, last] = service<TruckTable>().levels(truck);
        const int coins = MyDB::GetRewardData(RewardType::Coin);
        EXPECT_FALSE(CheckForNewTruckUnlock());
        winAll(truck);
        // Winning the last level does not open the one after it; that takes `unlockNextTruck`.
        EXPECT_EQ(stored(DBKeys::LastHighestLevelUnlocked), last);
        // Each level has one key, and the count runs on across trucks, so it equals the number of
        // the last level.
        EXPECT_EQ(stored(DBKeys::BoxKeyCounter), last);
        if (truck == 5) break;

        ASSERT_TRUE(CheckForNewTruckUnlock());
        const auto gifts = unlockNextTruck();
        EXPECT_EQ(gifts->rewards().size(), 3u);
        // Three wins of 10 coins for each level, and 500 as a gift: a truck with ten levels brings
        // 300 + 500 = 800. `coins` was read before the wins.
        EXPECT_EQ(MyDB::GetRewardData(RewardType::Coin), coins + (last - first + 1) * 3 * 10 + 500);
        EXPECT_EQ(stored(DBKeys::LastTruckUnlocked), truck + 1);
        EXPECT_EQ(stored(DBKeys::LastHighestLevelUnlocked), last + 1);
        EXPECT_EQ(state<KeysOfActiveTruck>().IsAnyKeyActiveThenGet(), std::nullopt);
    }
    EXPECT_FALSE(CheckForNewTruckUnlock());  // the sixth has no kitchen yet
}

TEST_F(WonLevelTest, KeysThatWereNotCountedAreFound) {
    winAll(1);
    // Spoils both numbers: 4 keys instead of 10, and a goal of 12. The check restores them from
    // the levels won, after which the truck can open.
    SPrefs::SetInt(DBKeys::BoxKeyCounter, 4);
    SPrefs::SetInt(DBKeys::TotalKeysToCollect, 12);
    CheckForMissingKeys();
    EXPECT_TRUE(CheckForNewTruckUnlock());
    EXPECT_EQ(stored(DBKeys::TotalKeysToCollect), 10);
}

TEST_F(WonLevelTest, AKeyIsCollectedOnceWhateverItsSlotIsCalled) {
    // One entry for each level, with the key of level 2 in the second slot. Collecting has to
    // clear the key in whichever slot it stands.
    SPrefs::SetString(ProgressKeys::KeysOfLevels, R"([{"Item1":0,"Item2":0},{"Item1":0,"Item2":1}])");
    KeysOfActiveTruck keys;
    EXPECT_EQ(keys.IsAnyKeyActiveThenGet(), 2);
    keys.CollectActiveKey(1, 2);
    EXPECT_EQ(keys.IsAnyKeyActiveThenGet(), std::nullopt);
}

TEST_F(WonLevelTest, EveryLevelHasOneKey) {
    constexpr int LastLevel = 820;
    for (int level = 1; level <= LastLevel; level++) {
        int keys = 0;
        // `Key` is added up as a number, so a level without a key and one with two would both be
        // noticed.
        for (int subLevel = 1; subLevel <= 3; subLevel++) keys += TruckLevelConfigs::GetLevelData(level, subLevel)->Key;
        EXPECT_EQ(keys, 1) << level;
    }
    EXPECT_EQ(GameKeys::keySubLevel(1), 1);
    EXPECT_EQ(GameKeys::keySubLevel(2), 1);
    // A result of 0 means no key, as for a level beyond the last.
    EXPECT_EQ(GameKeys::keySubLevel(LastLevel + 1), 0);
}

TEST_F(WonLevelTest, StepsRunInTheirOrderAndFailAlone) {
    std::string order;
    auto& steps = state<LevelWon>();
    {
        // The owner dies at the end of this block, before the win, so its step must be skipped and
        // no `?` may appear.
        struct : Mortal {
        } gone;
        steps.add(LevelWonPlace::CarRace, gone, [&](const WonLevel&) { order += "?"; });
    }
    // Added from last to first, so `abc` can only come from the order of the places. The two steps
    // for `DishHarvest` share a place: the first one throws, and the second must run all the same.
    steps.add(LevelWonPlace::CloudSave, [&](const WonLevel&) { order += "c"; });
    steps.add(LevelWonPlace::DishHarvest, [&](const WonLevel&) { throw std::runtime_error("no dishes"); });
    steps.add(LevelWonPlace::DishHarvest, [&](const WonLevel&) { order += "b"; });
    steps.add(LevelWonPlace::VaruFortune, [&](const WonLevel&) { order += "a"; });
    // The exception is caught and reported as an error, which the test announces here.
    expectedErrors = 1;
    win(1, 1);
    EXPECT_EQ(order, "abc");
}
