#include "ui/time/time_mismatch_popup_ui.h"

#include "core/debug_class.h"
#include "core/device_settings.h"
#include "core/game_utilities.h"
#include "core/service.h"

namespace vantorel {

void TimeMismatchPopUpUI::onWake() {
    PopOpenCloseAnim::onWake();
    firstWins(Instance, *this);
    if (!CheckQNL_STORE::IsTester()) return;
    if (serverTimeText) serverTimeText->text = GameUtilities::Now().text();
    if (deviceTimeText) deviceTimeText->text = gameClock().utc.text();
}

void TimeMismatchPopUpUI::OpenAndroidSetting() { service<DeviceSettings>().open("android.settings.DATE_SETTINGS"); }

void TimeMismatchPopUpUI::onFocus(bool focused) {
    if (focused && isPopupOn) ClosePanel();
}

}  // namespace vantorel
