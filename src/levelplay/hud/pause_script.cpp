/*
 * Pauses and resumes a level, and lets the player give it up. PauseGamePlay checks whether pausing
 * is allowed, ForcedPauseGamePlay takes a hold on the game clock and pauses the sound, and
 * OpenPanel shows the popup. The hold stays in place while the player moves between the pause
 * popup and the quit confirmation, and ResumeGamePlay does nothing without it. Boosters that were
 * switched on in the popup take effect on resuming, not at the moment of the tap.
 */
#include "levelplay/hud/pause_script.h"

#include <utility>
#include <vector>

#include "core/game_delegates.h"
#include "core/progress/game_data_save.h"
#include "core/session/static_game_variables.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engine/motion/tween.h"
#include "engine/scene/game.h"
#include "levelplay/boosters/booster_toggle.h"
#include "levelplay/boosters/gameplay_booster_activation.h"
#include "levelplay/boosters/pre_level_boosters.h"
#include "levelplay/driver/game_controller.h"
#include "levelplay/driver/level_events.h"
#include "levelplay/hud/level_pictures.h"
#include "ui/language/localization.h"
#include "ui/popups/my_input_controller.h"
#include "ui/popups/open_popup_container.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(PausePopup)
DEFINE_COMPONENT(PauseScript)
DEFINE_COMPONENT(QuitConfirmationScript)

namespace {

/// True once the level has ended or its last customer is leaving.
bool isOver() {
    const GameController& level = *GameController::instance;
    return level.IsGameCompleted ||
           (level.mainConstraint == MainConstraint::CUSTOMERS && level.mainconstraintvalue == 0);
}

/// Empty until the popup has been built.
std::vector<BoosterToggle*> boosterToggles() {
    const auto* popup = builtPopup<PausePopup>();
    return popup ? popup->boosters->allInChildren<BoosterToggle>(true) : std::vector<BoosterToggle*>();
}

}  // namespace

// ---- the button

void PauseScript::onWake() { firstWins(instance, *this); }

void PauseScript::onStart() {
    // Read once, so a level that began with unlimited lives costs no life even if the key
    // disappears during play.
    hasCostLife = !SPrefs::HasKey(DBKeys::UnlimitedPlayTime);
    GameController::instance->changed.listen(*this, [this] { SetPuaseBtn(); });
    SetPuaseBtn();
}

/// Hides the pause button in a new player's first level and once the level is over.
void PauseScript::SetPuaseBtn() { PauseBtn->setActive(highestLevelUnlocked() >= 2 && !isOver()); }

bool PauseScript::CheckConditions_ForOpen() const {
    // The last condition refuses a pause while the clock is already stopped, whether by this
    // script or by another holder.
    return !MyInputController::CheckInputs() || !GameController::instance->isGameStarted || isOver() ||
           gameClock().stopped();
}

void PauseScript::onFocus(bool gained) {
    // Losing the focus pauses the level, but not on top of an open popup or in the middle of a
    // tutorial.
    if (gained || !PauseBtn->activeInTree() || OpenPopupContainer::IsActiveAnyPopup() ||
        service<TutorialState>().IsTutorialRunning())
        return;
    if (PauseGamePlay()) SoundManager::PlayGameplayAudios(SoundManager::CommonTap);
}

// ---- the popup

bool PauseScript::PauseGamePlay() {
    if (!PauseBtn->activeInTree() || CheckConditions_ForOpen()) return false;
    ForcedPauseGamePlay();
    return true;
}

void PauseScript::ForcedPauseGamePlay() {
    // The script itself is the key of the hold; ResumeGamePlay looks for the same key and drops
    // it.
    game().clock.holds.take(*this);
    SoundManager::PauseGameplayAudioAndMusic();
    // The toggles are set here and not in OpenPanel, so a selection survives a detour to the quit
    // confirmation.
    for (BoosterToggle* toggle : popOpenCloseAnim->boosters->allInChildren<BoosterToggle>(true))
        toggle->Initialize(isChosen(preLevelBooster(toggle->key())));
    OpenPanel();
}

void PauseScript::OpenPanel() {
    popOpenCloseAnim->levelTxt->text = levelHeader(*AlwaysAliveScript::instance);
    popOpenCloseAnim->OpenPanel();
    service<MoreAppsPanel>().OpenMoreAppsPanel();
    GameDelegates::RaiseOnLevelPause();
}

void PauseScript::ResumeGamePlay() {
    // A second tap on the button finds no hold and ends here, so the boosters aren't applied
    // twice.
    if (!game().clock.holds.heldBy(*this)) return;
    popOpenCloseAnim->ClosePanel();
    service<MoreAppsPanel>().CloseMoreAppsPanel();
    game().clock.holds.drop(*this);
    SoundManager::ResumeGameplayAudioAndMusic();
    ApplyBoosterSelection();
}

// Turns the toggles that were switched on during the pause into active boosters, and records each
// one in the player's session, the level progress and the level events.
void PauseScript::ApplyBoosterSelection() {
    std::vector<SelectBoosterKey> added;
    for (BoosterToggle* toggle : boosterToggles()) {
        const PreLevelBooster& booster = preLevelBooster(toggle->key());
        // Boosters chosen earlier are skipped, because they were already counted and activated.
        if (isChosen(booster) || !toggle->IsBoosterSelected()) continue;
        AlwaysAliveScript& player = *AlwaysAliveScript::instance;
        player.*booster.chosen = true;
        if (player.CurrentLevelProgress) ((*player.CurrentLevelProgress).*booster.recorded)++;
        // The toggle decides whether this use takes one from the stock.
        if (toggle->BoosterDeductCondition()) MyDB::SaveRewardData(booster.reward, -1);
        GameController::instance->SetBooster(booster.key, true);
        levelEvents().raise({.kind = LevelEvent::BoosterUsed, .booster = booster.reward});
        added.push_back(booster.key);
    }
    // The new boosters are presented together, after the loop has activated all of them.
    if (!added.empty()) GameplayBoosterActivation::presentAddedBoosters(added);
}

void PauseScript::UpdateBoosters() {
    // Toggles of boosters that are already chosen keep their state; the others are reset, which
    // also discards a selection not yet applied.
    for (BoosterToggle* toggle : boosterToggles())
        if (!isChosen(preLevelBooster(toggle->key()))) toggle->Initialize(false);
}

void PauseScript::OpenQuitConfirmation() {
    popOpenCloseAnim->ClosePanel();
    QuitConfirmationScript::instance->OpenPanel();
}

// ---- quitting

void QuitConfirmationScript::OpenPanel() {
    // Quitting is free if the lives were unlimited at the start of the level or are unlimited now.
    hasInfiniteHeart = !PauseScript::instance->hasCostLife || SPrefs::HasKey(DBKeys::UnlimitedPlayTime);
    infoText->text = hasInfiniteHeart ? GetLocalizedString("Really want to quit?")
                                      : GetLocalizedString("Really want to quit? You will lose a life");
    levelHeader->text = vantorel::levelHeader(*AlwaysAliveScript::instance);
    heartBeat->picture = hasInfiniteHeart ? "icon_heart_unlimited" : "icon_heart";
    popOpenCloseAnim->OpenPanel();
}

void QuitConfirmationScript::OpenPausePanel() {
    // During the second in which the heart breaks, the player can no longer go back.
    if (isQuit) return;
    popOpenCloseAnim->ClosePanel();
    PauseScript::instance->OpenPanel();
}

void QuitConfirmationScript::QuitGamePlay() {
    // The first call sets the flag and goes on; further taps find it set and return, so the level
    // is left once.
    if (std::exchange(isQuit, true)) return;
    state<StaticGameVariables>().IsLevelExited = true;
    auto leave = [] { service<LevelEnd>().QuitGame(); };
    // Without a life to lose there is no heart to break, and the level ends at once.
    if (hasInfiniteHeart) return leave();
    heartBeat->setEnabled(false);
    heartBreak->setActive(true);
    // The pause still holds the game clock, so the animation and the delay before leaving have to
    // run in real time.
    punch(*heartBreak, heartBreak->scale, {.25f, .25f}, .5f, 3).realTime();
    SoundManager::PlayGameplayAudios(SoundManager::HEART_BREAK);
    afterReal(*this, 1, leave);
}

}  // namespace vantorel
