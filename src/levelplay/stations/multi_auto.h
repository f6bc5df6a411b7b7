// A group of machines of which the upgrade level decides how many are in use.
#pragma once
#include <vector>

#include "levelplay/stations/auto_machine.h"

namespace vantorel {

/// Goes on the parent of the machines. To serve their plates, give it a KitchenButton whose operation is Serve.
class Multi_Auto : public Component {
    COMPONENT(Multi_Auto, MachineData, TotalUnlocks)
    ACTIONS(SpawnItemInPlates2)

    Ref<Item> MachineData;                       // its TotalServing is the number of machines in use
    std::vector<Ref<AutoMachine>> TotalUnlocks;  // in the order in which they are unlocked

    void CheckAvaialbePlates() const;
    /// Fills all free plates at once and stops every machine.
    void SpawnItemInPlates2();

    void onStart() override { CheckAvaialbePlates(); }
};

}  // namespace vantorel
