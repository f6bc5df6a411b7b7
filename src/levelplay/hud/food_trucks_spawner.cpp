#include "levelplay/hud/food_trucks_spawner.h"

#include <string>

#include "engine/loading/scenes.h"
#include "engine/scene/game.h"

namespace vantorel {

DEFINE_COMPONENT(FoodTrucksSpawner)

void FoodTrucksSpawner::onWake() { firstWins(instance, *this); }

Routine FoodTrucksSpawner::SpawnTruck(int truck) {
    Truck = co_await state<Scenes>().createOverFrames("kitchens/truck_" + std::to_string(truck), object());
    PrefabGenerated = bool(Truck);
}

}  // namespace vantorel
