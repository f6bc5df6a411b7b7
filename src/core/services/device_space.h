// Checks the free storage before a download.
#pragma once
#include <functional>

#include "core/service.h"

namespace vantorel {

/// The default implementation measures nothing. A download then fails by itself when the disk is full.
class DeviceSpace {
public:
    virtual ~DeviceSpace() = default;
    /// Runs `start` once there is more free space than the download needs. Until then, a popup asks the player for
    /// space. Only the newest download waits.
    virtual void CheckDeviceSpaceFull(double /*megabytes*/, std::function<void()> start) { start(); }
    /// Measures again for the download that waits.
    virtual void ReCheckDeviceSpaceFull() {}
};

}  // namespace vantorel
