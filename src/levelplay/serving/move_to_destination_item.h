// Serves the dish on a plate when it is tapped.
#pragma once
#include <vector>

#include "core/input_button.h"
#include "engine/motion/tween.h"
#include "engine/scene/object.h"
#include "levelplay/customers/customer_master.h"
#include "levelplay/stations/multi_tap.h"

namespace vantorel {

/// Goes on the plate, whose object is named after the dish's code. A copy flies to the customer, so the plate is free
/// at once.
class MoveToDestinationItem : public InputButton {
    COMPONENT_FROM(MoveToDestinationItem, InputButton, ServingDishSprite)

    std::vector<Ref<Object>> ServingDishSprite;  // the pictures of the plate itself

    INNER_ENUM(SetServingState, WithPlate = 0, NoPlate = 1)
    /// With NoPlate, only the food flies to the customer. It is reset when the plate is emptied.
    SetServingState ServingState = SetServingState::WithPlate;

    /// True if the plate has a dish that can be served now.
    bool CanServe() const;
    /// True while the previous dish from this plate is in flight. The next dish can't be served until it lands.
    bool IsItemMoving() const;
    /// Serves the dish if a customer wants it. Returns false otherwise.
    bool FindAndServePlateItem();
    /// Call it when the plate's content changes, so that earlier taps don't count towards throwing the new content
    /// away.
    void forgetTaps();
    void pulse();  // the plate's answer to a tap

    bool takes(const Touch&) const override;  // false if its machine has allowSequentialServing
    void onUpdate(float seconds) override;
    void onRelease(const Touch&) override;

protected:
    void onTap() override;

private:
    void fly(TotalCoinsForFood& entry, bool withoutPlate);
    MultiTap taps_;
    double landing_ = 0;       // real time at which the last dish arrives
    double nextTap_ = 0;       // real time until which taps are ignored
    float nextAutoServe_ = 0;  // seconds until the auto-serve booster tries again
    Tween pulse_;
};

}  // namespace vantorel
