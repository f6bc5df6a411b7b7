/*
 * Hides a subtree through the drawing context: opacity 0 stops drawTree at the children, and
 * touchable = false makes addHitArea refuse areas.
 */
#include "engine/view/hidden.h"

#include "engine/view/draw_tree.h"

namespace engine {

DEFINE_COMPONENT(Hidden)

void Hidden::surround(Drawing& drawing) {
    drawing.tint.a = 0;
    drawing.touchable = false;
}

// Showing an object that was never hidden adds no component.
void setHidden(Object& object, bool hidden) {
    if (auto* existing = object.get<Hidden>())
        existing->setEnabled(hidden);
    else if (hidden)
        object.add<Hidden>();
}

bool isShown(const Object& object) {
    for (const Object* o = &object; o; o = o->parent())
        if (const auto* hidden = o->get<Hidden>(); hidden && hidden->enabled()) return false;
    return object.activeInTree();
}

}  // namespace engine
