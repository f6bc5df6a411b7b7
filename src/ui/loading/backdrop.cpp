#include "ui/loading/backdrop.h"

#include <algorithm>

#include "engine/scene/object.h"

namespace vantorel {

DEFINE_COMPONENT(Backdrop)

void Backdrop::onLateUpdate(float) {
    Vec2 canvas = object().parent()->box().size(), own = object().box().size();
    float growth = std::max(canvas.x / own.x, canvas.y / own.y);
    object().scale = {growth, growth};
}

}  // namespace vantorel
