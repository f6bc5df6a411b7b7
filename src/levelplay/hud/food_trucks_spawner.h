// Puts the truck's kitchen into the level.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"

namespace vantorel {

class FoodTrucksSpawner : public Component {
    COMPONENT(FoodTrucksSpawner)

    static inline Ref<FoodTrucksSpawner> instance;

    Ref<Object> Truck;
    bool PrefabGenerated = false;  // it stands there

    /// Builds assets/templates/kitchens/truck_N.xml, unless there is none or it has faults.
    Routine SpawnTruck(int truck);

    void onWake() override;
};

}  // namespace vantorel
