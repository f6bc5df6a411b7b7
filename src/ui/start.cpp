/*
 * Connects the UI module to the rest of the game. It sets the shared scroll and button styles,
 * provides the services that other code asks for by interface, registers the popups that may open
 * on arrival, and adds the script commands.
 */
#include "ui/start.h"

#include "core/service.h"
#include "engine/ui/button.h"
#include "engine/ui/scroll_view.h"
#include "ui/desktop_settings.h"
#include "ui/device/device_space_full_detector.h"
#include "ui/effects/new_button_click_effect_script.h"
#include "ui/popups/no_internet.h"
#include "ui/prompts/new_alert_popup_controller.h"
#include "ui/prompts/notification_popup_controller.h"
#include "ui/prompts/rate_us_script.h"
#include "ui/script_commands.h"
#include "ui/time/time_texts.h"
#include "ui/tutorial/tutorial_manager.h"

namespace vantorel {

void startUi() {
    state<ScrollStyle>().indicator = "bar_scroll";
    state<ButtonStyle>().squash = [](float seconds) {
        return NewButtonClickEffectScript::scaleAt(NewButtonClickEffectScript::ClickEffectType::ClickEffect1, seconds);
    };
    provideNoInternetPanels();
    provideTimeUnits();
    provideTutorialState();
    provide<DeviceSettings>(std::make_unique<DesktopSettings>());
    provide<DeviceSpace>(std::make_unique<DeviceSpaceFullDetector>());
    auto& arrival = state<ArrivalPanels>();
    // Each popup comes with a static check, which can run without an instance of the popup. The
    // check of RateUsScript also clears the won-level flag, so calling it an extra time can lose a
    // request.
    arrival.addPopup<NewAlertPopupController>(ArrivalPlace::ClockAlert, NewAlertPopupController::wantsToOpen);
    arrival.addPopup<RateUsScript>(ArrivalPlace::RateUs, RateUsScript::CheckRateUsPopupOn);
    arrival.addPopup<NotificationPopupController>(ArrivalPlace::Notifications,
                                                  NotificationPopupController::wantsToOpen);
    addUiCommands();
}

}  // namespace vantorel
