/*
 * Opens the clock alert and closes it once a focus change finds the clock right. The base class
 * keeps the panel's state while the popup does the showing, so both are opened together, and the
 * popup's closed signal then closes the base, whichever way the popup was closed.
 */
#include "ui/prompts/new_alert_popup_controller.h"

#include "core/service.h"
#include "core/services/device_settings.h"
#include "core/time/server_time_check_controller.h"
#include "ui/time/time_mismatch_popup_ui.h"

namespace vantorel {

DEFINE_COMPONENT(NewAlertPopupController)

bool NewAlertPopupController::CheckServerTimeIsMisMatched() {
    const auto& clock = ServerTimeCheckController::instance;
    // Without a clock controller the time counts as right.
    return clock && clock->CheckTimeMisMatched();
}

void NewAlertPopupController::onWake() {
    popOpenCloseAnim->closed.listen(*this, [this] { ClosePanel(); });
}

bool NewAlertPopupController::wantsToOpen() {
    const auto* otherAlert = builtPopup<TimeMismatchPopUpUI>();
    // A popup that hasn't been built can't be in the way.
    return !otherAlert || !otherAlert->isPopupOn;
}

void NewAlertPopupController::InitialPanelOpenCall(std::function<void()> closeCallback) {
    EventBasePanelInitialzer::InitialPanelOpenCall(std::move(closeCallback));
    OpenPanel();
    popOpenCloseAnim->OpenPanel();
}

void NewAlertPopupController::OnButtonClick_Ok() { service<DeviceSettings>().open(DatePage); }

void NewAlertPopupController::onFocus(bool) {
    if (isPanelOpen && !CheckServerTimeIsMisMatched()) ClosePopup();
}

}  // namespace vantorel
