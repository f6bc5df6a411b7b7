/*
 * Limits a station's plates to the number that the upgrade allows, and passes toppings and
 * throwing away on to the plate functions and the plate's Dustbin_Mover.
 */
#include "levelplay/stations/kitchen_station.h"

#include "levelplay/stations/dustbin.h"
#include "levelplay/stations/states.h"

namespace vantorel {

DEFINE_COMPONENT(KitchenStation)

void useFirst(const PlateRow& row, const Ref<Item>& upgrade) {
    // TotalServing is still 0 when the item has no upgrade entry, so going on would turn the whole
    // row off.
    if (!upgrade || upgrade->currentStatus < 0) return;
    for (int i = 0; i < int(row.size()); i++) row[size_t(i)]->object().setActive(i < upgrade->TotalServing);
}

void KitchenStation::onStart() { useFirst(Plates, CookingPlatesData); }

Animator* KitchenStation::topPlate(const std::vector<ToppingRow>& rows) { return addTopping(Plates, rows); }

void KitchenStation::RemoveToDestbin(Animator& plate) {
    auto* mover = plate.object().get<Dustbin_Mover>();
    // canBeThrown is virtual, so a derived station can add conditions of its own here.
    if (mover && canBeThrown(plate)) mover->MoveToDustbinCall();
}

bool KitchenStation::canBeThrown(const Animator& plate) const { return !plate.is(States::Idle); }

}  // namespace vantorel
