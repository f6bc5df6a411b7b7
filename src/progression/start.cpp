/*
 * Connects the progression features to the services, signals, popups and tabs that drive them, all
 * from startProgression. Its core is the set of steps that run for a won level. Each step receives
 * the same WonLevel and passes nothing on to the others; lasting results go to SPrefs or to state
 * objects.
 */
#include "progression/start.h"

#include <algorithm>

#include "core/game_delegates.h"
#include "core/progress/game_data_save.h"
#include "core/service.h"
#include "core/session/always_alive_script.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/loading/scenes.h"
#include "progression/ending/game_complete_manager.h"
#include "progression/ending/level_complete_script.h"
#include "progression/ending/level_won.h"
#include "progression/ending/win_records.h"
#include "progression/extra_chance/extra_chance_bundles.h"
#include "progression/keys/game_keys.h"
#include "progression/keys/keys_of_active_truck.h"
#include "progression/keys/level_jump.h"
#include "progression/lives/free_1hr_unlimited_time.h"
#include "progression/lives/heart_refill_timer.h"
#include "progression/lives/lives_pack.h"
#include "progression/lives/lives_panels.h"
#include "progression/mystery_box/mystery_box_handler.h"
#include "progression/script_commands.h"
#include "progression/start/level_start.h"
#include "progression/truck_level_configs.h"
#include "progression/upgrades/upgrade_controller.h"
#include "ui/language/localization.h"
#include "ui/loading/scene_loader.h"
#include "ui/popups/confirmation_popups.h"
#include "ui/widgets/main_tabs.h"

namespace vantorel {
namespace {

/// Winning a truck's last level doesn't unlock the next level. The truck's last key does that.
void saveProgress(const WonLevel& won) {
    // Winning a level below the highest completed one changes nothing here. Winning the highest
    // one again passes and is stored once more.
    if (won.level < SPrefs::GetInt(DBKeys::LastHighestLevelCompleted)) return;
    const bool isLast = won.level == SPrefs::GetInt(DBKeys::TotalKeysToCollect);
    SPrefs::SetInt(DBKeys::LastHighestLevelPlayed, SPrefs::GetInt(DBKeys::LastPlayedLevel));
    // Winning level 12 unlocks 13. If 12 equals TotalKeysToCollect, it is the truck's last level
    // and the value stays at 12.
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, won.level + (isLast ? 0 : 1));
    SPrefs::SetInt(DBKeys::LastHighestLevelCompleted, won.level);
}

void countKey(const WonLevel& won) {
    if (!won.hasKey) return;
    // Clearing this flag doesn't hide the key from the KeySlot step or the mystery box, because
    // both read won.hasKey.
    AlwaysAliveScript::instance->ThisContainsKey = false;
    SPrefs::SetInt(DBKeys::BoxKeyCounter, SPrefs::GetInt(DBKeys::BoxKeyCounter) + 1);
}

void registerSteps() {
    using enum LevelWonPlace;
    auto& steps = state<LevelWon>();
    steps.add(LifeBack, [](const WonLevel&) { state<HeartRefillTimer>().giveLifeBack(); });
    steps.add(CompletePanel, [](const WonLevel& won) { LevelCompleteScript::instance->LevelComplete(won); });
    steps.add(Payment, payForLevel);
    steps.add(Progress, saveProgress);
    steps.add(Key, countKey);
    // The win is saved before the completion check, so that the check can take it into account.
    // Keep both calls in one step, in this order.
    steps.add(SubLevel, [](const WonLevel& won) {
        state<GameDataSave>().SaveLevel(won.level);
        TruckLevelConfigs::CheckAllLevelCompletedStatus();
    });
    steps.add(KeySlot, [](const WonLevel& won) {
        if (won.hasKey) state<KeysOfActiveTruck>().ActivateLevelKeyOnLevelComplete(won.truck, won.level);
    });
    steps.add(WinSignal, [](const WonLevel&) { GameDelegates::RaiseOnLevelWin(); });
}

}  // namespace

// Provides the LevelEnd service that the win command later asks for, and registers the steps and
// listeners that wait for events. The mystery box adds its own LevelWon step from
// MysteryBoxHandler::start, so the list in registerSteps isn't complete by itself.
void startProgression() {
    SetupOldUserProgress();
    provide<LevelEnd>(std::make_unique<GameCompleteManager>());
    registerSteps();
    keepWinRecords();
    Sceneloader::gamePlayRefused().listen(giveBackLevelStart);
    provideUpgradeScreen();
    sellLivesPack();
    startExtraChanceBundles();
    state<ArrivalPanels>().addPopup<Free1HrUnlimitedTime>(ArrivalPlace::DailyGift, Free1HrUnlimitedTime::wantsToOpen);
    MysteryBoxHandler::start();
    state<MainTabs>().add(MapPage::Lives, {.open = MainHeartPanel::openLivesPopup});
    AlwaysAliveScript::noLifeLeft().listen(MainHeartPanel::noLifeLeft);
    // Runs after each scene load and ignores the scene's name. The test for the popup limits the
    // preloading to scenes that can show the level's end.
    state<Scenes>().loaded.listen([](const std::string&) {
        if (hasPopup<LevelCompleteScript>()) LevelCompleteScript::preloadAd();
    });
    GameKeys::CheckNewTruckAdded();
    addProgressionCommands();
}

}  // namespace vantorel
