/*
 * Compares a download's size with the free space, and either starts it or shows a popup and keeps
 * it waiting. The popup's button leads back to the same check, so the cycle repeats until there is
 * room.
 */
#include "ui/device/device_space_full_detector.h"

#include <utility>

#include "core/platform.h"
#include "core/services/device_settings.h"
#include "engine/scene/setting.h"
#include "ui/popups/get_popup.h"

namespace vantorel {

DEFINE_COMPONENT(DeviceSpaceFullPopupUI)

namespace {

const Setting<float> TestAvailibleSpace("device.TestAvailibleSpace", 0,
                                        "Replaces the measured free space in MB, unless it is 0.");

double availableSpace() {
    if (const float megabytes = TestAvailibleSpace.get(); megabytes > 0) return megabytes;
    platform().measureSpace();
    return platform().freeSpace;
}

}  // namespace

void DeviceSpaceFullDetector::CheckDeviceSpaceFull(double megabytes, std::function<void()> start) {
    // Only one download can wait. A second call replaces the size and the start function of the
    // first.
    DownloadSpaceNeededInMB = megabytes;
    start_ = std::move(start);
    ReCheckDeviceSpaceFull();
}

void DeviceSpaceFullDetector::ReCheckDeviceSpaceFull() {
    // Equal counts as full: 100 MB needed with 100 MB free doesn't start.
    if (DownloadSpaceNeededInMB >= availableSpace()) {
        if (hasPopup<DeviceSpaceFullPopupUI>()) openPopup<DeviceSpaceFullPopupUI>();
    } else if (const auto start = std::exchange(start_, nullptr)) {
        // start_ is already null here, so another check can't start the same download twice.
        start();
    }
}

void DeviceSpaceFullPopupUI::OnButtonClick_Ok() {
    // Set this before ClosePanel, so that it is in place when the popup closes.
    CloseAction = [] { service<DeviceSpace>().ReCheckDeviceSpaceFull(); };  // the popup may open again
    ClosePanel();
    service<DeviceSettings>().open(StoragePage);
}

}  // namespace vantorel
