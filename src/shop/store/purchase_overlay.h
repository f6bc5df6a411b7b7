// Covers the screen while the store works on an order. It outlives scenes.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"

namespace vantorel {

class PurchaseOverlay : public Component {
    COMPONENT(PurchaseOverlay, screen, sign)

    Ref<Object> screen;  // takes all touches
    Ref<Object> sign;    // appears when the store needs longer

    void onUpdate(float) override;

private:
    double waitingSince_ = 0;
};

}  // namespace vantorel
