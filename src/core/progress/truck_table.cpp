/*
 * Finds the truck whose range holds a level by trying the trucks in order.
 */
#include "core/progress/truck_table.h"

namespace vantorel {

int TruckTable::truckOf(int level) const {
    for (int truck = 1; truck <= count(); truck++)
        if (auto [first, last] = levels(truck); level >= first && level <= last) return truck;
    // With the default table, level 900 gives truck 22, whose range ends at 850, and level 0 gives
    // 0.
    return level > levels(count()).last ? count() : 0;
}

}  // namespace vantorel
