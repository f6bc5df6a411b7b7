// The system settings of a desktop computer. It has no permission dialog for notifications, so the game asks instead.
#pragma once
#include "core/services/device_settings.h"
#include "core/vantorel.h"

namespace vantorel {

class DesktopSettings : public DeviceSettings {
public:
    /// The storage page is the folder with the player's data. No desktop has the same page for the date, so a toast
    /// says what to do.
    bool open(const std::string& page) override;
    bool allowsNotifications() const override;
    /// Does nothing once the player has agreed.
    void askForNotifications() override;
};

}  // namespace vantorel
