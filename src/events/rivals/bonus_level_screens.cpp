/*
 * Keeps the festival view of the bonus rounds current. watch() starts when the view is enabled and
 * once a second redraws the truck, the round, the rank, the countdown and the prize mark. The race
 * itself lives in BonusLevel, and the buttons of the view and of the standings popup are passed on
 * to it.
 */
#include "events/rivals/bonus_level_screens.h"

#include "core/session/always_alive_script.h"
#include "core/session/bonus_level_static_variables.h"
#include "events/framework/check_event_activate_deactivate.h"
#include "leveldata/trucks_level_maintain.h"
#include "progression/map/levels_and_truck_view_controller.h"
#include "ui/arrival/ui_panel_opener.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(BonusLevelUIController)
DEFINE_COMPONENT(BonusLevel_LeaderBoardController)

namespace {

// BonusLevel has to be among the start checks before a screen calls this.
BonusLevel& race() { return *state<StartChecks>().find<BonusLevel>(); }

/// True when nothing else opens or is open.
bool isFree() { return LevelsAndTruckViewController::isInView() && !UiPanelOpener::Instance->IsAutoOpenRunning(); }

}  // namespace

// ---- in place of the map

void BonusLevelUIController::onWake() {
    // Redraws as soon as the map view reports that it is shown, without waiting for the next pass
    // of watch().
    LevelsAndTruckViewController::instance->shown.listen(*this, [this] { refresh(); });
}

void BonusLevelUIController::onEnable() { watch(); }

void BonusLevelUIController::refresh() {
    const auto& trucks = state<TrucksLevelMaintain>();
    const int shown = AlwaysAliveScript::instance->CurrentTruckIndex;
    truck->picture = trucks.GetTruckTabSprite(shown);
    truckName->text = trucks.CurrentTruckName(shown);
    round->text = GetLocalizedString("Round", BonusLevelStaticVariables::GetCurrentLevel());
}

/// Follows the race, and introduces it once in each window.
Routine BonusLevelUIController::watch() {
    while (true) {
        refresh();
        const std::optional<int> now = race().rank();
        rank->text = GetLocalizedString("Rank : {0}", now ? std::to_string(*now) : "--");
        rankButtonTimerText->text = race().timeLeft();
        prize->setActive(race().hasPrize());
        if (race().isRunning() && race().isOnMap() && isFree() &&
            !CheckEventActivateDeActivate::CheckIsOpenOnce(race().key())) {
            // Marked before opening, so the next pass, a second later, finds the mark and doesn't
            // open it again.
            race().timer().IsOpenOnceCalled();
            race().openIntroduction();
        }
        co_await realSeconds(1);
    }
}

void BonusLevelUIController::OnRankButton_Clicked() { race().tap(); }

// ---- the standings

void BonusLevel_LeaderBoardController::resultSeen() {
    // While a prize waits the race has to stay, as ending it here would delete it; it ends in
    // collected() instead.
    if (!race().hasPrize()) race().resultSeen();
}

void BonusLevel_LeaderBoardController::cheatClearDataKey() { race().beginAnew(); }

}  // namespace vantorel
