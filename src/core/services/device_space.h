// Checks the free storage before a download.
#pragma once
#include <functional>

#include "core/service.h"

namespace vantorel {

/// The default implementation measures nothing. A download then fails by itself when the disk is full.
class DeviceSpace {
public:
    virtual ~DeviceSpace() = default;
    /// Passes true when space is short, after it has told the player so.
    virtual void CheckDeviceSpaceFull(float /*megabytes*/, std::function<void(bool isFull)> callback) {
        callback(false);
    }
};

}  // namespace vantorel
