// The secret with which this device proves itself to the store. It lives outside the save, so that a device whose save
// was wiped still finds its cloud save.
#pragma once
#include <filesystem>
#include <string>

#include "core/vantorel.h"

namespace vantorel {

inline constexpr const char* DeviceKeyFile = "device.key";

/// Reads the key in this folder, and creates it when it is missing or damaged. Returns an empty key when the disk
/// refuses the file. Without a folder, each call returns a new key.
std::string loadDeviceKey(const std::filesystem::path& folder);

/// Returns the key for the server with this address. It reveals neither the device's own key, which the store on this
/// device gets, nor the keys for other servers.
std::string deviceKeyFor(const std::string& server, const std::string& deviceKey);

}  // namespace vantorel
