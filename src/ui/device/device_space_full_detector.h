// Holds a download back while the disk is too full for it.
#pragma once
#include "core/services/device_space.h"
#include "core/vantorel.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class DeviceSpaceFullDetector : public DeviceSpace {
public:
    void CheckDeviceSpaceFull(double megabytes, std::function<void()> start) override;
    void ReCheckDeviceSpaceFull() override;

private:
    double DownloadSpaceNeededInMB = 0;
    std::function<void()> start_;  // null when no download waits
};

/// Its button opens the storage page and checks again. Closing it in another way leaves the download waiting.
class DeviceSpaceFullPopupUI : public PopOpenCloseAnim {
    COMPONENT_FROM(DeviceSpaceFullPopupUI, PopOpenCloseAnim)
    ACTIONS(OnButtonClick_Ok)

    void OnButtonClick_Ok();
};

}  // namespace vantorel
