// The player's truck on the map. It stands beside the level that comes next, and drives on when one is won.
#pragma once
#include <functional>

#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"
#include "engine/ui/image.h"

namespace vantorel {

class MapTruck : public Component {
    COMPONENT(MapTruck, body, wheels)

    Ref<Image> body;
    Ref<Object> wheels;  // they turn while it drives

    void onWake() override;

private:
    void Park();
    Routine Arrive(std::function<void()> done);
    /// From where the player has last seen it.
    Routine DriveOn();
    bool arrived_ = false;
};

}  // namespace vantorel
