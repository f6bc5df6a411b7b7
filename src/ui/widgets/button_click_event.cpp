/*
 * Registers the object's box as a hit area and raises the event when an undragged touch is
 * released.
 */
#include "ui/widgets/button_click_event.h"

#include "engine/view/draw_tree.h"

namespace vantorel {

DEFINE_COMPONENT(ButtonClickEvent)

void ButtonClickEvent::onRelease(const Touch& touch) {
    if (!touch.dragging) event.raise();
}

void ButtonClickEvent::draw(Drawing& drawing) { drawing.addHitArea(*this, touchArea()); }

}  // namespace vantorel
