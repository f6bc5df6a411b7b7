// Chooses the quality of the drawing for the device.
#pragma once

namespace vantorel {

struct DeviceGraphicsSetup {
    /// Gives devices with little memory the lowest quality.
    static void callMethod();
};

}  // namespace vantorel
