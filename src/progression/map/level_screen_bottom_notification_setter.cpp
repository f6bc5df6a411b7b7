/*
 * Switches one dot on or off from the states of a list of others, recomputed in full at each
 * check.
 */
#include "progression/map/level_screen_bottom_notification_setter.h"

#include <algorithm>

namespace vantorel {

DEFINE_COMPONENT(LevelScreenBottomNotificationSetter)

void LevelScreenBottomNotificationSetter::onStart() {
    after(*this, 1, [this] { CheckForNotification(); });
}

void LevelScreenBottomNotificationSetter::watch(Object& dot) {
    list.emplace_back(&dot);
    CheckForNotification();
}

void LevelScreenBottomNotificationSetter::CheckForNotification() {
    // Empty references are skipped, and an empty list switches the dot off.
    notification->setActive(std::ranges::any_of(list, [](const Ref<Object>& dot) { return dot && dot->active(); }));
}

}  // namespace vantorel
