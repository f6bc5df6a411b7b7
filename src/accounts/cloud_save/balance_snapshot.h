// The values that a popup may change. They are compared when it closes, to decide whether the cloud save needs a write.
#pragma once
#include "core/vantorel.h"
#include "engine/data/data.h"

namespace vantorel {

class BalanceSnapshot {
public:
    /// Reads the values from the save. One that isn't always stored keeps its previous value while it is missing.
    void take();
    bool operator==(const BalanceSnapshot&) const = default;

private:
    Data::Map values_;
};

}  // namespace vantorel
