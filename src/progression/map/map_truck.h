// The player's truck on the map. It parks beside the next level to play, and drives on when a level is won.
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
    Ref<Object> wheels;  // rotate while the truck drives

    void onWake() override;

private:
    void Park();
    Routine arrive(std::function<void()> done);
    /// Drives from where the player last saw the truck to its new parking spot.
    Routine driveOn();
    bool arrived_ = false;
};

}  // namespace vantorel
