// The save keys of the player's preferences, apart from those that a new save starts with (see DBKeys).
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct PreferenceKeys {
    SAVE_KEYS(Notification, Hint, isLocalNotificationSet, NotificationAllowedLevel)
    SAVE_KEYS(FirstMulti)  // 1 once the language popup has opened
};

}  // namespace vantorel
