#include "levelplay/hud/food_trucks_spawner.h"

#include <string>

#include "engine/game.h"
#include "engine/scene.h"

namespace vantorel {

void FoodTrucksSpawner::onWake() { firstWins(instance, *this); }

Routine FoodTrucksSpawner::SpawnTruck(int truck) {
    Truck = co_await state<Scenes>().createOverFrames("kitchens/truck_" + std::to_string(truck), object());
    PrefabGenerated = bool(Truck);
}

}  // namespace vantorel
