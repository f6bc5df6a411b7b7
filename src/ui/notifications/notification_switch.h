// A switch for the player's notifications.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/component.h"

namespace vantorel {

/// Belongs beside a Toggle.
class NotificationSwitch : public Component {
    COMPONENT(NotificationSwitch)

    void onWake() override;
    void onEnable() override;
};

}  // namespace vantorel
