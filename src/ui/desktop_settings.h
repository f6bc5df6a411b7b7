// The system settings of a desktop computer. It has no permission dialog for notifications, so the game asks instead.
#pragma once
#include "core/services/device_settings.h"
#include "core/vantorel.h"

namespace vantorel {

class DesktopSettings : public DeviceSettings {
public:
    bool allowsNotifications() const override;
    /// Does nothing once the player has agreed.
    void askForNotifications() override;
};

}  // namespace vantorel
