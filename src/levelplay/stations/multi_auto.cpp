/*
 * Switches on the first TotalServing machines of a group at the start, and finishes all the
 * running ones with one call.
 */
#include "levelplay/stations/multi_auto.h"

namespace vantorel {

DEFINE_COMPONENT(Multi_Auto)

void Multi_Auto::CheckAvaialbePlates() const {
    // Unlike useFirst, it doesn't accept a missing item.
    if (!MachineData) throw DataError(object().path() + " has no MachineData");
    for (int i = 0; i < int(TotalUnlocks.size()); i++)
        TotalUnlocks[size_t(i)]->object().setActive(i < MachineData->TotalServing);
}

void Multi_Auto::SpawnItemInPlates2() {
    for (const auto& machine : TotalUnlocks)
        if (machine->running()) machine->ItemIsReady();
}

}  // namespace vantorel
