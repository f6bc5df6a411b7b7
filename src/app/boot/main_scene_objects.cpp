/*
 * Switches the listed objects on behind a flag in the shared state, which still holds when a later
 * scene brings a new MainSceneObjects.
 */
#include "app/boot/main_scene_objects.h"

#include <utility>

#include "engine/game.h"
#include "engine/world.h"

namespace vantorel {

void MainSceneObjects::SwitchOn() {
    if (std::exchange(state<Done>().areObjectsInstantiated, true)) return;
    // The loop runs over a copy, because activating an object can run code that changes the list.
    for (const auto& object : std::vector(mainSceneObjectsToEnable))
        if (object) object->setActive(true);
}

void DDOL::onStart() { keep(object()); }

}  // namespace vantorel
