/*
 * Chooses a camera height that shows the whole required area, then shifts the camera to keep its
 * view within the artwork.
 */
#include "ui/effects/camera_bound_setter.h"

#include <algorithm>

#include "engine/scene/game.h"

namespace vantorel {

DEFINE_COMPONENT(CameraBoundSetter)

void CameraBoundSetter::SetCameraBounds() {
    const Vec2 view = state<View>().size, least = minAllowBounds->scale;
    // The larger ratio fits both sides: a 10 by 10 area in a 1000 by 500 view needs .02, which
    // shows 20 by 10 units.
    const float unitsPerPixel = std::max(least.x / view.x, least.y / view.y);
    targetCameraToSet->height = unitsPerPixel * DesignedView.y;

    // A view that is too large on both sides is pushed from both.
    const Vec2 slack = (maxAllowBounds->scale - view * unitsPerPixel) / 2, middle = maxAllowBounds->worldPosition();
    Vec2 at = minAllowBounds->worldPosition();
    for (float Vec2::* axis : {&Vec2::x, &Vec2::y}) {
        const float aside = at.*axis - middle.*axis;
        // With a slack of 2, a camera 3 units right of the middle moves back by 1.
        at.*axis += std::max(0.f, -aside - slack.*axis) - std::max(0.f, aside - slack.*axis);
    }
    targetCameraToSet->object().setWorldPosition(at);
}

}  // namespace vantorel
