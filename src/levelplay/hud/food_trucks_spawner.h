// Puts the truck's kitchen into the level.
#pragma once
#include <string>

#include "core/vantorel.h"
#include "engine/component.h"
#include "engine/object.h"
#include "engine/routine.h"

namespace vantorel {

class FoodTrucksSpawner : public Component {
    COMPONENT(FoodTrucksSpawner)

    static inline Ref<FoodTrucksSpawner> instance;

    Ref<Object> Truck;
    bool PrefabGenerated = false;

    /// Builds assets/templates/kitchens/truck_N.xml. False when there is none or it has faults.
    Answer<bool> SpawnTruck(int truck);

    void onWake() override;

private:
    Routine build(std::string name, Answer<bool>);
};

}  // namespace vantorel
