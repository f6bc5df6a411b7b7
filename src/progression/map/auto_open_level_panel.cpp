#include "progression/map/auto_open_level_panel.h"

#include "engine/world.h"
#include "progression/map/levels_and_truck_view_controller.h"
#include "progression/map/levels_initializer.h"
#include "progression/map/new_truck_gift_spawner.h"
#include "ui/arrival/ui_panel_opener.h"
#include "ui/language/localization.h"
#include "ui/prompts/new_alert_popup_controller.h"

namespace vantorel {

void AutoOpenLevelPanel::onWake() {
    firstWins(instance, *this);
    LevelsAndTruckViewController::instance->shown.listen(*this, [this] {
        CurrentLevelText->text =
            GetLocalizedString("Level {0}", LevelsInitializer::instance->current()->status().level);
    });
}

void AutoOpenLevelPanel::onStart() { UiPanelOpener::Instance->InsertInQueue(this); }

void AutoOpenLevelPanel::Play() { LevelsInitializer::instance->current()->OpenLevelPanel(); }

void AutoOpenLevelPanel::InitialPanelOpenCall(std::function<void()> closeCallback) { open(std::move(closeCallback)); }

Routine AutoOpenLevelPanel::open(std::function<void()> closeCallback) {
    const bool isNewTruckCelebrated = NewTruckGiftSpawner::instance->hasShownList();
    if (LevelsInitializer::instance->current()->status().hasKey && !isNewTruckCelebrated &&
        !NewAlertPopupController::CheckServerTimeIsMisMatched()) {
        Play();
        co_await until(LevelsAndTruckViewController::IsInView);  // also after a detour to the upgrades
    }
    closeCallback();
}

}  // namespace vantorel
