#include "ui/loading/backdrop.h"

#include <algorithm>

#include "engine/scene/object.h"

namespace vantorel {

DEFINE_COMPONENT(Backdrop)

void Backdrop::onLateUpdate(float) {
    Vec2 room = object().parent()->box().size(), own = object().box().size();
    float growth = std::max(room.x / own.x, room.y / own.y);
    object().scale = {growth, growth};
}

}  // namespace vantorel
