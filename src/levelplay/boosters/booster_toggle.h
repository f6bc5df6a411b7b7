// The interface of a toggle that selects a pre-level booster. The progression module implements it and adds the toggles
// to the pause popup.
#pragma once
#include "levelplay/boosters/select_booster_key.h"

namespace vantorel {

class BoosterToggle {
public:
    virtual ~BoosterToggle() = default;
    virtual SelectBoosterKey key() const = 0;
    /// Refreshes the displayed stock. A booster that is already active is ticked and can't be deselected.
    virtual void Initialize(bool inForce) = 0;
    virtual bool IsBoosterSelected() const = 0;
    virtual bool BoosterDeductCondition() const = 0;  // true if selecting it takes one from the stock
};

}  // namespace vantorel
