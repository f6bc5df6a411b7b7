// A switch for one of the boosters that are chosen before a level. The progression room makes them; the pause panel
// finds those that were put into it.
#pragma once
#include "core/store/db_keys.h"

namespace vantorel {

class BoosterToggle {
public:
    virtual ~BoosterToggle() = default;
    virtual SelectBoosterKey key() const = 0;
    /// Shows the stock anew. One in force is ticked and can't be taken back.
    virtual void Initialize(bool inForce) = 0;
    virtual bool IsBoosterSelected() const = 0;
    virtual bool BoosterDeductCondition() const = 0;  // choosing it takes one from the stock
};

}  // namespace vantorel
