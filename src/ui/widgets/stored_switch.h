// The switches of the settings and of the pause popup. Put one on an object that has a Toggle.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/component.h"

namespace vantorel {

/// Shows the player's stored choice, and stores a new one.
class StoredSwitch : public Component {
public:
    void onWake() override;
    void onEnable() override;

protected:
    virtual bool stored() const = 0;
    virtual void store(bool on) = 0;
};

class SoundSwitch : public StoredSwitch {
    COMPONENT(SoundSwitch, music)

    bool music = false;  // false switches the sound effects

protected:
    bool stored() const override;
    void store(bool on) override;
};

class NotificationSwitch : public StoredSwitch {
    COMPONENT(NotificationSwitch)

protected:
    bool stored() const override;
    void store(bool on) override;
};

class HintSwitch : public StoredSwitch {
    COMPONENT(HintSwitch)

protected:
    bool stored() const override;
    void store(bool on) override;
};

}  // namespace vantorel
