/*
 * Offers an object's area in the touch pass and runs its actions; after a release, the tap follows
 * only if the component still exists.
 */
#include "engine/sprites/touch_area.h"

namespace engine {

DEFINE_COMPONENT(TouchArea)

Box TouchArea::touchArea() const { return area.size() == Vec2{} ? object().box() : area; }

void TouchArea::onRelease(const Touch& touch) {
    Ref<TouchArea> self = this;  // a listener may destroy this component
    release();
    if (self && touch.inside && !touch.dragging) tap();
}

void TouchArea::draw(Drawing& drawing) {
    if (drawing.touches) drawing.sorted(drawing.own(layer, order), [&] { drawing.addHitArea(*this, touchArea()); });
}

}  // namespace engine
