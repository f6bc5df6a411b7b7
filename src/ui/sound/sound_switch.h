// The player's switch for sounds or music, in the settings and on the pause panel.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/component.h"

namespace vantorel {

/// Beside a Toggle.
class SoundSwitch : public Component {
    COMPONENT(SoundSwitch, music)

    bool music = false;  // else the sounds

    void onWake() override;
    void onEnable() override;

private:
    bool stored() const;
};

}  // namespace vantorel
