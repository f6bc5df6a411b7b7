// Which levels a truck has, and what can be upgraded in its kitchen.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"

namespace vantorel {

/// Provided by the level data. Trucks count from 1, and levels go on from truck to truck.
class TruckTable {
public:
    virtual ~TruckTable() = default;

    struct Levels {
        int first, last;
    };
    virtual int count() const { return 21; }
    virtual Levels levels(int truck) const {
        return truck == 1 ? Levels{1, 10} : Levels{40 * truck - 69, 40 * truck - 30};
    }
    /// Ids in their order; none while the truck's content isn't on the device.
    virtual std::vector<std::string> upgrades(int /*truck*/) const { return {}; }

    /// Levels beyond the last one count as the last truck's; 0: no truck has it.
    int truckOf(int level) const;
};

}  // namespace vantorel
