/*
 * Turns the place of a finger along a rectangle into a value between two ends, either of which may
 * be the larger. A press counts as a move. set() rounds and clamps the value and stores it before
 * show() and the listeners use it.
 */
#include "engine/ui/slider.h"

#include "engine/view/canvas.h"

namespace engine {

DEFINE_COMPONENT(Slider)

Box Slider::touchArea() const {
    Box area = object().box();
    float pixels = pixelsPerUnit(object());
    Vec2 more{40 / pixels, std::max(0.f, 96 / pixels - area.size().y) / 2};
    return {area.min - more, area.max + more};
}

void Slider::onMove(const Touch& touch) {
    if (!interactable) return;
    Box area = object().box();
    float part = clamp01((object().world().inverse(touch.position).x - area.min.x) / std::max(area.size().x, 1.f));
    set(lerp(low, high, part));
}

void Slider::set(float wanted) {
    if (whole) wanted = std::round(wanted);
    wanted = std::clamp(wanted, std::min(low, high), std::max(low, high));
    if (value == wanted) return;
    value = wanted;
    show();
    // A listener may destroy this slider, so the action runs from a copy and `self` is checked
    // before the signal.
    Ref<Slider> self = this;
    Action now = changed;
    now();
    if (self) moved.raise(value);
}

void Slider::show() {
    float part = high == low ? 0 : clamp01((value - low) / (high - low));
    if (bar) {
        bar->fill = Image::Fill::Horizontal;
        bar->amount = part;
    }
    if (handle) {
        handle->anchorMin.x = handle->anchorMax.x = part;
        handle->position.x = 0;
    }
}

void Slider::draw(Drawing& drawing) {
    if (drawing.touches) drawing.addHitArea(*this, touchArea());
}

}  // namespace engine
