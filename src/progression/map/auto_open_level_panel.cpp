/*
 * Keeps the map's main play button in step with the next level, and opens that level's start popup
 * when the player arrives. The button's text and colours are worked out again when the map is
 * shown, a truck is finished or the language changes. The shared flag BonusLevelOn decides whether
 * a tap leads to a level or a round. On arrival the panel waits in UiPanelOpener's queue, and its
 * turn ends when closeCallback runs.
 */
#include "progression/map/auto_open_level_panel.h"

#include "core/game_delegates.h"
#include "core/online/internet.h"
#include "core/session/always_alive_script.h"
#include "core/session/bonus_level_static_variables.h"
#include "core/session/static_game_variables.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/scene/world.h"
#include "progression/keys/truck_unlock.h"
#include "progression/map/bonus_rounds.h"
#include "progression/map/levels_and_truck_view_controller.h"
#include "progression/map/levels_initializer.h"
#include "progression/map/new_truck_gift_spawner.h"
#include "ui/arrival/ui_panel_opener.h"
#include "ui/language/localization.h"
#include "ui/popups/toast_message_controller.h"
#include "ui/prompts/new_alert_popup_controller.h"

namespace vantorel {

DEFINE_COMPONENT(AutoOpenLevelPanel)

namespace {

struct Look {
    const char* picture;
    uint32_t outline;
};
Look lookOf(LevelState state) {
    switch (state) {
        case LevelState::Hard:
            return {"button_play#normal|Green>Violet", 0x2E1A66};
        case LevelState::ExtraShift:
            return {"button_play#normal|Green>Teal", 0x0C3F4C};
        // Covers the states without colours of their own, such as Unlocked, which the rounds
        // borrow.
        default:
            return {"button_play#normal", 0x1C5420};
    }
}

}  // namespace

void AutoOpenLevelPanel::onWake() {
    firstWins(instance, *this);
    LevelsAndTruckViewController::instance->shown.listen(*this, [this] { SetCurrentLevelText(); });
    GameDelegates::onTruckFinished().listen(*this, [this] { SetCurrentLevelText(); });
    state<LocalizationManager>().LanguageChanged.listen(*this, [this] { SetCurrentLevelText(); });
}

// With LastTruckUnlocked at 2 and a new truck due, the button already shows the current level of
// truck 3.
void AutoOpenLevelPanel::SetCurrentLevelText() {
    const auto* current = LevelsInitializer::instance->current();
    if (!current) return;  // the map isn't laid out yet
    // After the last key the map falls back to an early level, but the player is about to move on to the new truck.
    const LevelStatus next =
        CheckForNewTruckUnlock() ? currentLevelOf(SPrefs::GetInt(DBKeys::LastTruckUnlocked) + 1) : current->status();
    const bool isRound = state<StaticGameVariables>().BonusLevelOn;
    CurrentLevelText->text = isRound ? GetLocalizedString("Round", BonusLevelStaticVariables::GetCurrentLevel())
                                     : GetLocalizedString("Level {0}", next.level);
    // During the rounds, next still describes a level of the map, so its state must not colour the
    // button.
    const Look look = lookOf(isRound ? LevelState::Unlocked : next.state);
    image->picture = look.picture;
    CurrentLevelText->outline = label->outline = Colour::hex(look.outline);
}

void AutoOpenLevelPanel::onStart() { UiPanelOpener::Instance->InsertInQueue(this); }

// Stays in the rounds while they are on, whereas Play leaves them for the map's own level.
void AutoOpenLevelPanel::Tap() { state<StaticGameVariables>().BonusLevelOn ? playRound() : Play(); }

// Needs a map that is laid out, because the result of current() is used without a check.
void AutoOpenLevelPanel::Play() {
    const int truck = AlwaysAliveScript::instance->CurrentTruckIndex;
    if (state<StaticGameVariables>().BonusLevelOn)
        LevelsAndTruckViewController::instance->StartLoadingLevelSelection(truck);
    LevelsInitializer::instance->current()->OpenLevelPanel();
}

// The connection is tested before the login, so a player who lacks both is told about the
// connection first. The level is drawn anew on each tap.
void AutoOpenLevelPanel::playRound() {
    if (InternetConnection::IsInternetOff())
        ToastMessageController::ShowToastMessage("Need Internet Connection to Play Bonus levels");
    else if (!state<SignInState>().IsLoggedIn)
        ToastMessageController::ShowToastMessage("Login To Enjoy Bonus levels!");
    else
        NewLevelPanel::InitAndOpenPanel(BonusRounds::randomLevel(AlwaysAliveScript::instance->CurrentTruckIndex));
}

void AutoOpenLevelPanel::InitialPanelOpenCall(std::function<void()> closeCallback) { run(std::move(closeCallback)); }

// The early exit sits in offer and not here, so closeCallback runs whether or not a popup was
// opened.
Routine AutoOpenLevelPanel::run(std::function<void()> closeCallback) {
    co_await offer();
    closeCallback();
}

Routine AutoOpenLevelPanel::offer() {
    // One true test is enough to skip the popup. They run from left to right, so the server time
    // is checked only if nothing else has ruled the popup out.
    if (state<StaticGameVariables>().BonusLevelOn || !LevelsInitializer::instance->current()->status().hasKey ||
        NewTruckGiftSpawner::instance->hasShownList() || NewAlertPopupController::CheckServerTimeIsMisMatched())
        co_return;
    Play();
    // The turn in the queue lasts until this wait ends, because run calls closeCallback after it.
    co_await until(LevelsAndTruckViewController::isInView);  // also after a detour to the upgrades
}

}  // namespace vantorel
