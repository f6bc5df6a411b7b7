// Makes an object in the world respond to touches.
#pragma once
#include "engine/input/input.h"
#include "engine/scene/action.h"
#include "engine/scene/component.h"
#include "engine/view/draw_tree.h"

namespace engine {

class TouchArea : public Component, public TouchHandler {
    COMPONENT(TouchArea, area, layer, order, beneathInterface, press, release, tap)

    Box area;  // in the object's own coordinates; an empty one means the object's rectangle
    SortingLayer layer;
    int order = 0;                  // the topmost area under the finger is pressed
    bool beneathInterface = false;  // true: it also takes presses where the interface covers it
    Action press, release;
    Action tap;  // runs on a release inside the area that was not a drag

    Box touchArea() const override;
    bool takes(const Touch& touch) const override { return beneathInterface || !touch.covered; }
    void onPress(const Touch&) override { press(); }
    void onRelease(const Touch&) override;

    void draw(Drawing&) override;
};

}  // namespace engine
