/*
 * Decides for each axis whether the hand is mirrored.
 */
#include "ui/hints/pointing_hand.h"

#include "engine/scene/game.h"
#include "engine/view/camera.h"
#include "engine/view/canvas.h"

namespace vantorel {

Vec2 handMirroringAt(Vec2 fingertip) {
    constexpr float Reach = 150;  // reference pixels
    const Vec2 onScreen = viewTransform().inverse(fingertip), edge = state<View>().size * .5f;
    // With an edge at 960, a fingertip at x = 850 reaches 1000, so x becomes -1.
    return {onScreen.x + Reach > edge.x ? -1.f : 1.f, onScreen.y - Reach < -edge.y ? -1.f : 1.f};
}

}  // namespace vantorel
