// The button on a truck's card that downloads its pack again, and the marker that announces an update.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/object.h"

namespace vantorel {

class UpdateTruckDownload : public Component {
    COMPONENT(UpdateTruckDownload, UpdateAvailableObj, UpdateButton)

    Ref<Object> UpdateAvailableObj, UpdateButton;

    /// Call it whenever the card is filled. The flag hides the marker too.
    void InitAll(int truck, bool IsHideDownloadButton);
    bool IsAvailableTruckUpdate() const { return UpdateAvailableObj->active(); }

private:
    int truck_ = 0;
};

}  // namespace vantorel
