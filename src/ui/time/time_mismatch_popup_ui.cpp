#include "ui/time/time_mismatch_popup_ui.h"

#include "core/debug_class.h"
#include "core/game_utilities.h"
#include "core/service.h"
#include "core/time/server_time_check_controller.h"
#include "engine/world.h"
#include "ui/outside_pages.h"

namespace vantorel {

void TimeMismatchPopUpUI::onWake() {
    PopOpenCloseAnim::onWake();
    firstStays(Instance, *this);
}

void TimeMismatchPopUpUI::OnOpenPopup() {
    const auto& clock = ServerTimeCheckController::instance;
    const bool known = CheckQNL_STORE::IsTester() && clock && clock->IsServerTimeFetchSuccess;
    serverTimeText->text = known ? "Server Time : " + GameUtilities::Now().text() + " UTC" : "";
    deviceTimeText->text = known ? "Device Time : " + game().clock.utc.text() + " UTC" : "";
    OpenPanel();
}

void TimeMismatchPopUpUI::OpenAndroidSetting() {
    service<OutsidePages>().openSettings("android.settings.DATE_SETTINGS");
}

void TimeMismatchPopUpUI::onFocus(bool) {
    if (isPopupOn) ClosePanel();
}

}  // namespace vantorel
