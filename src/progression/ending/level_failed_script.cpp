/*
 * Fills and opens the popup for a lost level, then leaves the level when a button is tapped.
 * LevelFailed notes the loss in the session state and in the stored fail count; the statistics
 * follow only in QuitGamePlay, through which QutiToUpgrade goes too. A level of the build event
 * skips the first part and the upgrade button, but still counts in the statistics.
 */
#include "progression/ending/level_failed_script.h"

#include <utility>

#include "core/services/statistics.h"
#include "core/session/always_alive_script.h"
#include "core/session/static_game_variables.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "levelplay/driver/game_controller.h"
#include "levelplay/hud/level_pictures.h"
#include "progression/ending/ending_signals.h"
#include "progression/progress_keys.h"
#include "progression/progress_sounds.h"
#include "progression/upgrades/upgrade_advice.h"
#include "ui/language/localization.h"
#include "ui/popups/open_popup_container.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(LevelFailedScript)

namespace {

// Tests for 70 percent in whole numbers: with a target of 15, a value of 11 is close (110 >= 105)
// and 10 isn't (100 < 105).
bool isClose() {
    const GameController& level = *GameController::instance;
    return level.GetCurrentAchievedValue() * 10 >= level.TargetValue * 7;
}

}  // namespace

void LevelFailedScript::LevelFailed() {
    const AlwaysAliveScript& chosen = *AlwaysAliveScript::instance;
    // Listeners of failedOpened don't hear of a build event level, while lost, at the end, is
    // raised for both kinds.
    if (!chosen.IsBuildEvent) {
        auto& shared = state<StaticGameVariables>();
        shared.GameFailed = shared.IsLevelFailed = true;
        shared.LastFailedLevel = chosen.ThiscurrentLevel;
        SPrefs::SetInt(ProgressKeys::GameLevelFailCount, SPrefs::GetInt(ProgressKeys::GameLevelFailCount) + 1);
        state<EndingSignals>().failedOpened.raise();
    }
    levelTxt->text = levelHeader(chosen);
    praise->text = GetLocalizedString(isClose() ? translatable("So close!") : translatable("Good try!"));
    reason->Show(GameController::instance->lastChance);
    goal->Show();
    auto& advice = state<UpgradeAdvice>();
    // This must come before offered(), so that the button follows the new choice.
    advice.chooseAnew();
    upgrade->setActive(advice.offered() && !chosen.IsBuildEvent);
    SoundManager::PlayGameplayAudios(ProgressSounds::LevelFail);
    popOpenCloseAnim->OpenPanel();
    service<MoreAppsPanel>().OpenMoreAppsPanel();
    state<EndingSignals>().lost.raise();
}

void LevelFailedScript::QuitGamePlay() {
    // The first call sets the flag and gets false. A second tap returns here, so the loss is
    // counted once.
    if (std::exchange(isLeaving_, true)) return;
    const AlwaysAliveScript& chosen = *AlwaysAliveScript::instance;
    Statistics::countUp(DBKeys::LevelFailedString(chosen.ThiscurrentLevel, chosen.SubLevel));
    Statistics::countUp(DBKeys::LevelSCFailedString(chosen.ThiscurrentLevel, chosen.SubLevel));
    service<LevelEnd>().QuitGame();
}

void LevelFailedScript::QutiToUpgrade() {
    state<StaticGameVariables>().ForceOpenUpgrade = true;
    QuitGamePlay();
}

}  // namespace vantorel
