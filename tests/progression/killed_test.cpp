// Kills the process at random moments. After a restart, each step must be either complete or not started.
#include <unistd.h>

#include <random>

#include "core/progress/game_data_save.h"
#include "core/session/always_alive_script.h"
#include "core/start.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/scene/world.h"
#include "leveldata/start.h"
#include "leveldata/truck_menu.h"
#include "leveldata/trucks_level_maintain.h"
#include "progression/ending/level_won.h"
#include "progression/keys/game_keys.h"
#include "progression/keys/truck_unlock.h"
#include "progression/lives/heart_refill_timer.h"
#include "progression/start.h"
#include "progression/upgrades/upgrade_purchase.h"
#include "support/game_test.h"
#include "support/kill_count.h"
#include "support/killed_process.h"

using namespace vantorel;

namespace {

constexpr int CoinsOfALevel = 90;

int stored(const char* key) { return SPrefs::GetInt(key); }
int lastTruck() { return stored(DBKeys::LastTruckUnlocked); }

// Wins without playing: it sets the level that the game believes is running, then runs the steps
// of a victory directly, first the returned life and then everything from the payment to the win
// signal.
void winSubLevel(int level, int subLevel) {
    AlwaysAliveScript::instance->SetCurrentLevelInfo(
        {.ThiscurrentLevel = level, .SubLevel = subLevel, .ThisContainsKey = GameKeys::HasKeyLevel(level, subLevel)});
    static const GameController play;
    const WonLevel won{lastTruck(), level, subLevel, GameKeys::HasKeyLevel(level, subLevel), CoinsOfALevel, 1, false,
                       false,       false, play};
    state<LevelWon>().run(LevelWonPlace::LifeBack, LevelWonPlace::LifeBack, won);
    state<LevelWon>().run(LevelWonPlace::Payment, LevelWonPlace::WinSignal, won);
}

/// The next thing that a player would do, each in a frame of its own.
void play(int frame) {
    // Comes before all else, since the levels and upgrades below are those of the last unlocked
    // truck.
    if (CheckForNewTruckUnlock()) {
        unlockNextTruck();
        return;
    }
    // Upgrades that need diamonds are passed over, which is why the ledger subtracts coins only.
    // If nothing can be bought, the frame goes on to win a sublevel instead.
    if (frame % 3 == 0)
        for (const ItemMaster& item : TruckMenu::Load(lastTruck())->items)
            if (!isUpgradeLocked(item) && !isFullyUpgraded(item) && !priceOfUpgrade(item).needsDiamonds()) {
                buyUpgrade(item);
                return;
            }
    if (frame % 3 == 1) {
        state<HeartRefillTimer>().takeLife();
        return;
    }
    // Levels are won in order, up to three sublevels each: a level with 1 won gets its sublevel 2
    // next.
    for (const auto& [level, won] : state<GameDataSave>().GetTruckData(lastTruck())->levelsInfo)
        if (won < 3) return winSubLevel(level, won + 1);
    // Reached when no truck is left to unlock and every level of the last one has its three wins.
    // The process then ends without being killed.
    _exit(0);  // all five trucks
}

void playUntilKilled(const std::filesystem::path& folder, const std::function<void()>& beginFrame) {
    Game game(keptIn(folder));
    startCore();
    startLevelData();
    startProgression();
    world().scene().add("Player").add<AlwaysAliveScript>();
    for (int frame = 0; game.errors() == 0; frame++) {
        beginFrame();
        play(frame);
        game.step(1. / 60);
    }
}

/// Every coin, diamond and key must come from what the save says was won and bought.
int checkLedger() {
    // The starting value stands for the keys of earlier trucks; the loop adds those of the last
    // truck, one for each level won as far as its key.
    int subLevels = 0, spent = 0, keys = state<TrucksLevelMaintain>().CurrentTruckStart(lastTruck());
    for (int truck = 1; truck <= lastTruck(); truck++) {
        for (const auto& [level, won] : state<GameDataSave>().GetTruckData(truck)->levelsInfo) {
            subLevels += won;
            if (truck == lastTruck() && won >= GameKeys::keySubLevel(level)) keys++;
        }
        for (const ItemMaster& item : TruckMenu::Load(truck)->items)
            for (int level = 1; level <= upgradeLevel(item); level++) spent += item.UpgradeCost[size_t(level)];
    }
    // Each truck after the first came with a gift. With truck 2 unlocked and 7 sublevels won, the
    // coins must be 800 + 630 + 500 = 1930 less the upgrades, and the diamonds 50 + 7 + 10 = 67.
    const int gifts = lastTruck() - 1;
    EXPECT_EQ(stored(DBKeys::GameTotalCoins), 800 + CoinsOfALevel * subLevels + 500 * gifts - spent);
    EXPECT_EQ(stored(DBKeys::GameTotalDiamonds), 50 + subLevels + 10 * gifts);
    EXPECT_EQ(stored(DBKeys::InstaServeBoosterStorage), 3 + 2 * gifts);
    EXPECT_EQ(stored(DBKeys::BoxKeyCounter), keys);
    // The save doesn't record how many lives were taken, so there is only a lower bound.
    EXPECT_GE(stored(DBKeys::LifeStorage), 0);
    return subLevels;
}

}  // namespace

TEST(KilledProgress, NothingIsLostOrPaidTwice) {
    const auto folder = std::filesystem::temp_directory_path() / ("progress-" + std::to_string(getpid()));
    std::mt19937 random(7);
    const int kills = killCount(40);
    int subLevels = 0, runsThatPlayed = 0;
    for (int run = 0; run < kills && !testing::Test::HasFailure(); run++) {
        const bool wasKilled =
            killWhilePlaying(random, [&](const auto& beginFrame) { playUntilKilled(folder, beginFrame); });
        const int before = subLevels;
        {
            // A new game on the same folder reads what really reached the disk. Its scope closes
            // it before the next process starts.
            Game game(keptIn(folder));
            startCore();
            startLevelData();
            subLevels = checkLedger();
        }
        EXPECT_GE(subLevels, before) << "a finished level is gone in run " << run;
        // Only won sublevels count here, and a run may be killed after nothing but an upgrade or a
        // lost life, so the final check asks for just over a tenth of the runs.
        runsThatPlayed += subLevels > before;
        if (wasKilled) continue;
        std::filesystem::remove_all(folder);  // this player has won everything, so start a new one
        subLevels = 0;
    }
    EXPECT_GT(runsThatPlayed, kills / 10);
    std::filesystem::remove_all(folder);
}
