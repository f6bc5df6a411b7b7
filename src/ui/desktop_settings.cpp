#include "ui/desktop_settings.h"

#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "engine/input/focus.h"
#include "ui/language/localization.h"
#include "ui/popups/confirmation_popups.h"

namespace vantorel {
namespace {

SAVE_KEYS(AreNotificationsAllowed)

/// A phone's dialog takes the focus, and the game looks at the answer when it gets the focus back.
void answer(bool allowed) {
    SPrefs::SetBool(AreNotificationsAllowed, allowed);
    setFocus(true);
}

}  // namespace

bool DesktopSettings::allowsNotifications() const { return SPrefs::GetBool(AreNotificationsAllowed); }

void DesktopSettings::askForNotifications() {
    if (allowsNotifications()) return;
    ConfimationPopupController::instance->ShowConfimationPopUp(
        GetLocalizedString("Notifications"),
        GetLocalizedString("May Vantorel remind you of gifts and events, also while it is closed?"),
        [] { answer(true); }, [] { answer(false); });
}

}  // namespace vantorel
