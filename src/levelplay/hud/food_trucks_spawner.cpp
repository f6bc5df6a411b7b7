#include "levelplay/hud/food_trucks_spawner.h"

#include "engine/game.h"
#include "engine/scene.h"

namespace vantorel {

void FoodTrucksSpawner::onWake() { firstWins(instance, *this); }

Answer<bool> FoodTrucksSpawner::SpawnTruck(int truck) {
    Answer<bool> answer;
    build("kitchens/truck_" + std::to_string(truck), answer);
    return answer;
}

Routine FoodTrucksSpawner::build(std::string name, Answer<bool> answer) {
    Truck = co_await state<Scenes>().createOverFrames(name, object());
    PrefabGenerated = bool(Truck);
    answer.give(PrefabGenerated);
}

}  // namespace vantorel
