/*
 * Ties a Toggle to the saved notification switch: onEnable() sets it from the save, and a change
 * by the player is stored and passed on through GameDelegates.
 */
#include "ui/notifications/notification_switch.h"

#include "core/game_delegates.h"
#include "core/store/sprefs.h"
#include "engine/ui/button.h"
#include "ui/notifications/local_notification_manager.h"
#include "ui/preference_keys.h"

namespace vantorel {

DEFINE_COMPONENT(NotificationSwitch)

void NotificationSwitch::onWake() {
    object().need<Toggle>().switched.listen(*this, [](bool on) {
        if (on == LocalNotificationManager::IsUSerHaveNotificationOn()) return;  // it was only set to match the save
        // Stored first, because the calls below lead to code that reads it.
        SPrefs::SetInt(PreferenceKeys::Notification, on);
        if (on) LocalNotificationManager::TurnOnClick();
        GameDelegates::RaiseOnUpdateNotification();
    });
}

void NotificationSwitch::onEnable() {
    object().need<Toggle>().set(LocalNotificationManager::IsUSerHaveNotificationOn());
}

}  // namespace vantorel
