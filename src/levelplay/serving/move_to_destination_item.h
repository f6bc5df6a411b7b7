// A plate's dish, which a tap serves.
#pragma once
#include "core/input_button.h"
#include "engine/object.h"
#include "levelplay/stations/multi_tap.h"

namespace vantorel {

/// Its object is the plate, named by the dish's code. A copy flies, so that the plate is free at once.
class MoveToDestinationItem : public InputButton {
    COMPONENT_FROM(MoveToDestinationItem, InputButton)

    INNER_ENUM(SetServingState, WithPlate, NoPlate)
    SetServingState ServingState = SetServingState::WithPlate;  // what flies to the guest

    bool CanServe() const;
    /// Serves the dish when a guest wants it.
    bool FindAndServePlateItem();
    /// The plate got something else on it: taps on what lay there before don't count.
    void forgetTaps() { taps_.forget(); }

    void onStart() override;
    void onRelease(const Touch&) override;

protected:
    void OnTap() override;

private:
    MultiTap taps_;
};

}  // namespace vantorel
