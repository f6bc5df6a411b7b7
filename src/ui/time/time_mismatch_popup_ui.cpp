#include "ui/time/time_mismatch_popup_ui.h"

#include "core/diagnostics/debug_class.h"
#include "core/game_utilities.h"
#include "core/service.h"
#include "core/services/device_settings.h"
#include "ui/popups/open_popup_container.h"

namespace vantorel {

DEFINE_COMPONENT(TimeMismatchPopUpUI)

void TimeMismatchPopUpUI::onCreated() {
    if (!CheckQNL_STORE::IsTester()) return;
    if (serverTimeText) serverTimeText->text = GameUtilities::Now().text();
    if (deviceTimeText) deviceTimeText->text = gameClock().utc.text();
}

void TimeMismatchPopUpUI::onShown() { OpenPopupContainer::BackKeyLocks().take(*this); }

void TimeMismatchPopUpUI::onHidden() { OpenPopupContainer::BackKeyLocks().drop(*this); }

void TimeMismatchPopUpUI::OpenAndroidSetting() { service<DeviceSettings>().open(DatePage); }

void TimeMismatchPopUpUI::onFocus(bool focused) {
    if (focused && isPopupOn) ClosePanel();
}

}  // namespace vantorel
