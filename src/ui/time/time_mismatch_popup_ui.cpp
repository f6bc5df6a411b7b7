/*
 * The back key is blocked by a lock that this popup takes once it is shown and drops once it is
 * hidden, so the two calls have to stay paired. Closing relies on focus: the date settings take
 * the player out of the game, and regaining focus closes the panel.
 */
#include "ui/time/time_mismatch_popup_ui.h"

#include "core/diagnostics/debug_class.h"
#include "core/service.h"
#include "core/services/device_settings.h"
#include "core/time/server_time_check_controller.h"
#include "ui/popups/open_popup_container.h"

namespace vantorel {

DEFINE_COMPONENT(TimeMismatchPopUpUI)

void TimeMismatchPopUpUI::onOpening() {
    const auto& clock = ServerTimeCheckController::instance;
    // Unless a tester is playing and the server's time has arrived, both texts keep what they had.
    if (!CheckQNL_STORE::CheckIsTester() || !clock || !clock->IsServerTimeFetchSuccess) return;
    if (serverTimeText) serverTimeText->text = "Server Time : " + clock->GetServerDateTime().text() + " UTC";
    if (deviceTimeText) deviceTimeText->text = "Device Time : " + gameClock().utc.text() + " UTC";
}

void TimeMismatchPopUpUI::onShown() { OpenPopupContainer::backKeyLocks().take(*this); }

void TimeMismatchPopUpUI::onHidden() { OpenPopupContainer::backKeyLocks().drop(*this); }

void TimeMismatchPopUpUI::OpenAndroidSetting() { service<DeviceSettings>().open(DatePage); }

void TimeMismatchPopUpUI::onFocus(bool focused) {
    if (focused && isPopupOn) ClosePanel();
}

}  // namespace vantorel
