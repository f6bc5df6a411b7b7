#include "app/boot/main_scene_objects.h"

#include <utility>

#include "engine/game.h"
#include "engine/world.h"

namespace vantorel {

Routine MainSceneObjects::SwitchOn() {
    if (std::exchange(state<Done>().areObjectsInstantiated, true)) co_return;
    for (const auto& object : std::vector(mainSceneObjectsToEnable)) {
        if (object) object->setActive(true);
        co_await nextFrame();
    }
}

void DDOL::onStart() { keep(object()); }

}  // namespace vantorel
