// A plate's dish, which a tap serves.
#pragma once
#include <vector>

#include "core/input_button.h"
#include "engine/motion/tween.h"
#include "engine/scene/object.h"
#include "levelplay/customers/customer_master.h"
#include "levelplay/stations/multi_tap.h"

namespace vantorel {

/// Its object is the plate, named by the dish's code. A copy flies, so that the plate is free at once.
class MoveToDestinationItem : public InputButton {
    COMPONENT_FROM(MoveToDestinationItem, InputButton, ServingDishSprite)

    std::vector<Ref<Object>> ServingDishSprite;  // the plate's own pictures, which a station may keep on the table

    /// There is a dish, and play is on.
    bool CanServe() const;
    /// What lay here is on its way to a customer. Until it is there, the next dish waits.
    bool IsItemMoving() const;
    /// Serves the dish when a customer wants it.
    bool FindAndServePlateItem();
    /// The plate got something else on it: taps on what lay there before don't count.
    void forgetTaps();

    bool takes(const Touch&) const override;  // not those of a machine that serves its plates in turn
    void onUpdate(float seconds) override;
    void onRelease(const Touch&) override;

protected:
    void OnTap() override;

private:
    void fly(TotalCoinsForFood& place, bool withoutPlate);
    MultiTap taps_;
    double landing_ = 0;  // real time at which the last dish arrives
    double nextTap_ = 0;  // real time from which the dish listens to a tap again
    float nextSelf_ = 0;  // seconds until it tries to serve itself
    Tween pulse_;
};

}  // namespace vantorel
