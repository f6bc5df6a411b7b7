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
    auto nameLevel = [this] {
        if (const auto* current = LevelsInitializer::instance->current())
            CurrentLevelText->text = GetLocalizedString("Level {0}", current->status().level);
    };
    LevelsAndTruckViewController::instance->shown.listen(*this, nameLevel);
    state<LocalizationManager>().LanguageChanged.listen(*this, nameLevel);
}

void AutoOpenLevelPanel::onStart() { UiPanelOpener::Instance->InsertInQueue(this); }

void AutoOpenLevelPanel::Play() { LevelsInitializer::instance->current()->OpenLevelPanel(); }

void AutoOpenLevelPanel::InitialPanelOpenCall(std::function<void()> closeCallback) { run(std::move(closeCallback)); }

Routine AutoOpenLevelPanel::run(std::function<void()> closeCallback) {
    co_await offer();
    closeCallback();
}

Routine AutoOpenLevelPanel::offer() {
    if (!LevelsInitializer::instance->current()->status().hasKey || NewTruckGiftSpawner::instance->hasShownList() ||
        NewAlertPopupController::CheckServerTimeIsMisMatched())
        co_return;
    Play();
    co_await until(LevelsAndTruckViewController::IsInView);  // also after a detour to the upgrades
}

}  // namespace vantorel
