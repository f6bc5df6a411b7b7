/*
 * Ties a Toggle to the saved sound or music setting: enabling the object copies the save to the
 * toggle, and switching the toggle writes back to the save.
 */
#include "ui/sound/sound_switch.h"

#include "engine/ui/button.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(SoundSwitch)

bool SoundSwitch::stored() const { return (music ? SoundManager::MusicVolume() : SoundManager::SoundVolume()) != 0; }

void SoundSwitch::onWake() {
    object().need<Toggle>().switched.listen(*this, [this](bool on) {
        if (on == stored()) return;  // the toggle was only set to match the save
        if (music)
            SoundManager::ChangeMusic(on);
        else
            SoundManager::ChangeSound(on);
    });
}

// Read again on each enable, because another switch may have changed the same setting.
void SoundSwitch::onEnable() { object().need<Toggle>().set(stored()); }

}  // namespace vantorel
