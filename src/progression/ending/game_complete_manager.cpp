/*
 * Decides how a level ends. A win is summed up in one WonLevel; game time is then held and the
 * record for timed events stored before the LevelWon steps run with that summary. A loss goes to
 * the failed popup, and both ways out of the level finish in LevelEnd::QuitGame().
 */
#include "progression/ending/game_complete_manager.h"

#include <algorithm>

#include "core/services/ads_service.h"
#include "core/session/always_alive_script.h"
#include "core/session/static_game_variables.h"
#include "core/store/sprefs.h"
#include "engine/motion/animator.h"
#include "levelplay/customers/customer_master.h"
#include "levelplay/driver/level_keys.h"
#include "progression/ending/extra_chance_script.h"
#include "progression/ending/gameplay_collection.h"
#include "progression/ending/level_failed_script.h"
#include "progression/ending/level_won.h"
#include "progression/extra_chance/out_of_time_panel.h"
#include "progression/start/level_start.h"
#include "rewards/balances/balances_in_view.h"
#include "ui/loading/scene_loader.h"

namespace vantorel {
namespace {

// Without MyLevel the win is worth 0 diamonds. The play field leads the steps to counters that are
// not copied, such as the doubled coins.
WonLevel wonLevel(const GameController& level) {
    const AlwaysAliveScript& chosen = *AlwaysAliveScript::instance;
    return {.truck = chosen.CurrentTruckIndex,
            .level = chosen.ThiscurrentLevel,
            .subLevel = chosen.SubLevel,
            .hasKey = chosen.ThisContainsKey,
            .coins = level.AchievedTargetValueF(),
            .diamonds = level.MyLevel ? level.MyLevel->_gemsReward() : 0,
            .isExtraShift = chosen.IsExtraShiftLevel,
            .isBuildupEvent = chosen.IsBuildEvent,
            .isBonusLevel = state<StaticGameVariables>().BonusLevelOn,
            .play = level};
}

}  // namespace

Answer<bool> GameCompleteManager::OpenExtraChancePanel(ExtraChanceType kind) {
    // Only Time has a small offer; with the setting on it replaces the full popup, and the other
    // types still get that popup.
    if (kind == ExtraChanceType::Time && SmallTimeOffer.get()) return OutOfTimePanel::instance->OpenTimeOutSmall();
    return ExtraChanceScript::instance->OpenExtraChancePanel(kind);
}

void GameCompleteManager::GameCompleted(bool won) {
    won ? GameCompletedFunction() : LevelFailedScript::instance->LevelFailed();
}

void GameCompleteManager::GameCompletedFunction() {
    const GameController& level = *GameController::instance;
    const WonLevel won = wonLevel(level);
    // Game time is paused until the scene ends, so the customers behind the popup are animated in real time.
    for (CustomerMaster* customer : findAll<CustomerMaster>())
        for (Animator* figure : customer->object().allInChildren<Animator>()) figure->realTime = true;
    game().clock.holds.take(level);
    AlwaysAliveScript& player = *AlwaysAliveScript::instance;
    player.winLastLevel = true;
    SPrefs::SetInt(LevelKeys::FirstCheck, 2);
    player.lastGameplayCollection = std::make_shared<GameplayCollection>(GameplayCollection::of(level));

    using enum LevelWonPlace;
    auto& steps = state<LevelWon>();
    // LifeBack to OwnCounter runs for every win. Event and bonus levels stop after it, and an
    // extra shift leaves out VaruFortune to Achievements but still runs KeySlot to WinSignal.
    steps.run(LifeBack, OwnCounter, won);
    if (won.isBuildupEvent || won.isBonusLevel) return;
    steps.run(Progress, BoosterRushStatus, won);
    if (!won.isExtraShift) steps.run(VaruFortune, Achievements, won);
    steps.run(KeySlot, WinSignal, won);
}

void GameCompleteManager::QuitGame() {
    state<BalancesInView>().hidden.take(world().scene());
    service<AdsService>().OnLevelWin(AlwaysAliveScript::instance->ThiscurrentLevel, false);
    LevelEnd::QuitGame();
}

void GameCompleteManager::levelUnavailable() {
    // The base class is called directly afterwards, so the start is given back without the win
    // report and the hidden balances of the QuitGame() above.
    giveBackLevelStart();
    LevelEnd::QuitGame();
}

}  // namespace vantorel
