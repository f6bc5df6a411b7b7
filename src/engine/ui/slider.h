// A slider: the player drags it to choose a value in a range.
#pragma once
#include "engine/base/signal.h"
#include "engine/input/input.h"
#include "engine/scene/action.h"
#include "engine/scene/component.h"
#include "engine/ui/image.h"
#include "engine/view/draw_tree.h"

namespace engine {

class Slider : public Component, public TouchHandler {
    COMPONENT(Slider, value, low, high, whole, interactable, bar, handle, changed)

    float value = 0;  // the initial value; change it with set()
    float low = 0, high = 1;
    bool whole = false;  // whole numbers only
    bool interactable = true;
    Ref<Image> bar;      // filled as far as the value
    Ref<Object> handle;  // moved along the object's rectangle
    Action changed;
    Signal<float> moved;

    void set(float value);  // notifies the listeners if the value changes

    Box touchArea() const override;
    bool canBeTouched() const override { return interactable; }
    bool drags(const Touch&) const override { return interactable; }
    void onPress(const Touch& touch) override { onMove(touch); }
    void onMove(const Touch&) override;
    void onEnable() override { show(); }
    void draw(Drawing&) override;

private:
    void show();
};

}  // namespace engine
