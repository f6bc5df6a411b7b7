// What the player can allow or set outside the game. A computer has none of it.
#pragma once
#include <string>

#include "core/vantorel.h"

namespace vantorel {

/// Provided by the phone.
class DeviceSettings {
public:
    virtual ~DeviceSettings() = default;
    /// One of the system's pages: "android.settings.DATE_SETTINGS". False: there is no such page.
    virtual bool open(const std::string& /*page*/) { return false; }
    virtual bool allowsNotifications() const { return false; }
    /// The system asks the player, who returns to the game afterwards.
    virtual void askForNotifications() {}
    virtual float screenInches() const { return 6.5f; }  // from corner to corner
};

}  // namespace vantorel
