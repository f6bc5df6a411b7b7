/*
 * Shows a button to testers alone that wins the level at once, and marks this in the analytics
 * service until the button is destroyed.
 */
#include "progression/ending/auto_win_button.h"

#include "core/diagnostics/debug_class.h"
#include "core/services/analytics_service.h"
#include "engine/scene/object.h"
#include "levelplay/driver/game_controller.h"

namespace vantorel {

DEFINE_COMPONENT(AutoWinButton)

void AutoWinButton::onWake() { object().setActive(CheckQNL_STORE::CheckIsTester()); }
void AutoWinButton::onDestroy() { service<AnalyticsService>().IsAutoCompleted = false; }

void AutoWinButton::GameCompletedOnEditor() {
    if (!CheckQNL_STORE::CheckIsTester()) return;
    // Set before the win, so that anything winNow reports can already see it.
    service<AnalyticsService>().IsAutoCompleted = true;
    GameController::instance->winNow();
}

}  // namespace vantorel
