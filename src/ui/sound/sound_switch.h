// The switch for sounds or music, in the settings and in the pause popup.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/component.h"

namespace vantorel {

/// Put it on an object that has a Toggle.
class SoundSwitch : public Component {
    COMPONENT(SoundSwitch, music)

    bool music = false;  // false switches the sound effects

    void onWake() override;
    void onEnable() override;

private:
    bool stored() const;
};

}  // namespace vantorel
