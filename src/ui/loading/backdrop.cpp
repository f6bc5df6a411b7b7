#include "ui/loading/backdrop.h"

#include <algorithm>

#include "engine/scene/game.h"
#include "engine/view/camera.h"

namespace vantorel {

DEFINE_COMPONENT(Backdrop)

void Backdrop::onLateUpdate(float) {
    // The object is centred on its canvas, which may be off the window's centre.
    const Box canvas = state<View>().usableFor(object());
    const Vec2 centre = canvas.centre(), reach{std::max(centre.x, 1 - centre.x), std::max(centre.y, 1 - centre.y)};
    const Vec2 needed = object().parent()->box().size() / canvas.size() * reach * 2, own = object().box().size();
    const float growth = std::max(needed.x / own.x, needed.y / own.y);
    object().scale = {growth, growth};
}

}  // namespace vantorel
