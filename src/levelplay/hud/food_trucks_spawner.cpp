/*
 * Loads a kitchen by name over several frames, then sets Truck before PrefabGenerated, which
 * becomes true only if an object came back.
 */
#include "levelplay/hud/food_trucks_spawner.h"

#include <string>

#include "engine/loading/scenes.h"
#include "engine/scene/game.h"

namespace vantorel {

DEFINE_COMPONENT(FoodTrucksSpawner)

void FoodTrucksSpawner::onWake() { firstWins(instance, *this); }

Routine FoodTrucksSpawner::SpawnTruck(std::string kitchen) {
    Truck = co_await state<Scenes>().createOverFrames("kitchens/" + kitchen, object());
    PrefabGenerated = bool(Truck);
}

}  // namespace vantorel
