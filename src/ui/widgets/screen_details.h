// Reports the size of the screen in world units, and whether the device is a tablet.
#pragma once
#include "core/service.h"
#include "core/services/device_settings.h"
#include "engine/view/camera.h"

namespace vantorel {

class BaseScreenDetails {
public:
    // In world units.
    static float GetScreenWidth() { return viewTransform().right.length() * state<View>().size.x; }
    static float GetScreenHeight() { return viewTransform().up.length() * state<View>().size.y; }

    static bool IsTabletDevice() { return service<DeviceSettings>().screenInches() >= 7; }
};

}  // namespace vantorel
