// Access to a phone's system settings and permissions. The default implementation, for computers, has none.
#pragma once
#include <string>

#include "core/vantorel.h"

namespace vantorel {

inline constexpr const char* DatePage = "android.settings.DATE_SETTINGS";
inline constexpr const char* StoragePage = "android.settings.INTERNAL_STORAGE_SETTINGS";

/// A phone's platform layer provides it.
class DeviceSettings {
public:
    virtual ~DeviceSettings() = default;
    /// Opens one of the pages above. Returns false when there is no such page.
    virtual bool open(const std::string& /*page*/) { return false; }
    virtual bool allowsNotifications() const { return false; }
    /// Shows the system's permission dialog. The player returns to the game afterwards.
    virtual void askForNotifications() {}
};

}  // namespace vantorel
