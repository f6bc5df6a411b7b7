/*
 * Sets the drawing quality to lowest on lower-end devices and full on others.
 */
#include "core/device_graphics_setup.h"

#include "core/game_utilities.h"
#include "engine/draw/quality.h"

namespace vantorel {

void DeviceGraphicsSetup::callMethod() {
    drawingQuality = GameUtilities::IsLowerEndDevice() ? Quality::Lowest : Quality::Full;
}

}  // namespace vantorel
