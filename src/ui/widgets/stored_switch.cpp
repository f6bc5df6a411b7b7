/*
 * Ties a `Toggle` to a stored choice: enabling the component copies the choice into the toggle,
 * and a switch to another value goes back through `store`. The subclasses supply where the choice
 * is read and written.
 */
#include "ui/widgets/stored_switch.h"

#include "core/game_delegates.h"
#include "core/store/sprefs.h"
#include "engine/ui/button.h"
#include "ui/notifications/local_notification_manager.h"
#include "ui/preference_keys.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(SoundSwitch)
DEFINE_COMPONENT(NotificationSwitch)
DEFINE_COMPONENT(HintSwitch)

void StoredSwitch::onWake() {
    object().need<Toggle>().switched.listen(*this, [this](bool on) {
        if (on != stored()) store(on);  // otherwise the toggle was only set to match the save
    });
}

void StoredSwitch::onEnable() { object().need<Toggle>().set(stored()); }

// There is no separate flag here: a volume other than 0 counts as on.
bool SoundSwitch::stored() const { return (music ? SoundManager::MusicVolume() : SoundManager::SoundVolume()) != 0; }
void SoundSwitch::store(bool on) { music ? SoundManager::ChangeMusic(on) : SoundManager::ChangeSound(on); }

bool NotificationSwitch::stored() const { return LocalNotificationManager::IsUSerHaveNotificationOn(); }
void NotificationSwitch::store(bool on) {
    SPrefs::SetInt(PreferenceKeys::Notification, on);
    if (on) LocalNotificationManager::TurnOnClick();
    // Raised after the save, so that listeners who read the preference find the new value.
    GameDelegates::RaiseOnUpdateNotification();
}

// The stored value says whether hints are off.
bool HintSwitch::stored() const { return SPrefs::GetInt(PreferenceKeys::Hint) == 0; }
void HintSwitch::store(bool on) { SPrefs::SetInt(PreferenceKeys::Hint, !on); }

}  // namespace vantorel
