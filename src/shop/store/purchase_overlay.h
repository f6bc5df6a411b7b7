// Covers the screen while the store works on an order. It outlives scenes.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"

namespace vantorel {

class PurchaseOverlay : public Component {
    COMPONENT(PurchaseOverlay, screen)

    Ref<Object> screen;

    void onUpdate(float) override;
};

}  // namespace vantorel
