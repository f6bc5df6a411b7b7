// Puts the truck's kitchen into the level.
#pragma once
#include <string>

#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"

namespace vantorel {

class FoodTrucksSpawner : public Component {
    COMPONENT(FoodTrucksSpawner)

    static inline Ref<FoodTrucksSpawner> instance;

    Ref<Object> Truck;
    bool PrefabGenerated = false;  // true once the kitchen is built

    /// Builds assets/templates/kitchens/KITCHEN.xml. PrefabGenerated stays false if the file is missing or has errors.
    Routine SpawnTruck(std::string kitchen);

    void onWake() override;
};

}  // namespace vantorel
