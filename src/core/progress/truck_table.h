// Which levels a truck has, and what can be upgraded in its kitchen.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"

namespace vantorel {

/// The leveldata module provides it. Trucks are numbered from 1, and levels are numbered across all trucks.
class TruckTable {
public:
    virtual ~TruckTable() = default;

    struct Levels {
        int first, last;
    };
    virtual int count() const { return 22; }
    virtual Levels levels(int truck) const {
        return truck == 1 ? Levels{1, 10} : Levels{40 * truck - 69, 40 * truck - 30};
    }
    /// The ids of the upgradable items, in order. Empty while the truck's content is not on the device.
    virtual std::vector<std::string> upgrades(int /*truck*/) const { return {}; }

    /// A level beyond the last belongs to the last truck. Returns 0 when no truck has the level.
    int truckOf(int level) const;
};

}  // namespace vantorel
