/*
 * Stands in for the system's settings pages and its notification dialog. Storage opens as a folder
 * outside the game, the date only gets a toast, and the answer about notifications is kept in the
 * saved preferences, where allowsNotifications reads it.
 */
#include "ui/desktop_settings.h"

#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "engine/input/focus.h"
#include "engine/platform/file_url.h"
#include "ui/language/localization.h"
#include "ui/outside_pages.h"
#include "ui/popups/confirmation_popups.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {
namespace {

SAVE_KEYS(AreNotificationsAllowed)

/// A phone's dialog takes the focus, and the game looks at the answer when it gets the focus back.
void answer(bool allowed) {
    // Store the answer before the focus changes, or code that reacts to the focus would still read
    // the old one.
    SPrefs::SetBool(AreNotificationsAllowed, allowed);
    setFocus(true);
}

}  // namespace

bool DesktopSettings::open(const std::string& page) {
    if (page == StoragePage) {
        service<OutsidePages>().open(fileUrl(game().options.data));
        return true;
    }
    if (page == DatePage)
        ToastMessageController::ShowToastMessage(
            GetLocalizedString("Turn on automatic date and time in your computer's settings"));
    // The date page ends here too: the toast gives advice, but no page was opened.
    return false;
}

bool DesktopSettings::allowsNotifications() const { return SPrefs::GetBool(AreNotificationsAllowed); }

void DesktopSettings::askForNotifications() {
    // Only a yes ends the questions. A refusal stores false, so the next call asks again.
    if (allowsNotifications()) return;
    ConfimationPopupController::instance->ShowConfimationPopUp(
        GetLocalizedString("Notifications"),
        GetLocalizedString("May Vantorel remind you of gifts and events, also while it is closed?"),
        [] { answer(true); }, [] { answer(false); }, "icon_bell");
}

}  // namespace vantorel
