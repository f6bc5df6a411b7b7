/*
 * Fills in the device's properties from the computer that the game runs on. ofUser starts from the
 * simulated defaults and marks the result as real; from then on the measuring methods replace
 * their values, while on a simulated device they return at once.
 */
#include "core/platform.h"

#include <cstdlib>

#include "engine/assets/resource.h"
#include "engine/platform/computer.h"

namespace vantorel {

Platform Platform::ofUser() {
    Platform device;
    for (const char* name : {"LANG", "LC_MESSAGES", "LC_ALL"})  // later variables take precedence
        if (const char* value = std::getenv(name); value && *value) device.culture = value;
    const auto& folders = resource<std::vector<std::string>>("tester_folders");
    device.testerFolders.assign(folders.begin(), folders.end());
    // Must come before the three calls below, which would otherwise return without measuring.
    device.isSimulated_ = false;
    device.measureMemory();
    device.measureSpace();
    device.readTimeSetting();
    return device;
}

void Platform::measureMemory() {
    if (isSimulated_) return;
    const Memory computer = readMemory();
    memory = computer.total;
    freeMemory = computer.available;
}

void Platform::measureSpace() {
    if (isSimulated_) return;
    // When the space can't be read, the former value stays.
    if (const auto megabytes = freeMegabytes(game().options.data)) freeSpace = *megabytes;
}

void Platform::readTimeSetting() {
    if (isSimulated_) return;
    const auto setting = engine::readTimeSetting();
    if (!setting) return;
    automaticTime = setting->isAutomatic;
    synchronisedTime = setting->isAutomatic && setting->isSynchronised;
}

}  // namespace vantorel
