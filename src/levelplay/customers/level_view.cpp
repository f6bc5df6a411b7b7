/*
 * Measures the window's height in world units and, for a tall one, derives the counter's drop and
 * the customers' scale from the height beyond the designed view.
 */
#include "levelplay/customers/level_view.h"

#include <algorithm>

#include "engine/scene/game.h"
#include "engine/view/camera.h"

namespace vantorel {
namespace {

constexpr float MostDrop = .56f;
constexpr float MostGrowth = .12f;  // beyond it, orders reach the next customer's hair or wheelchair

}  // namespace

LevelView levelView() {
    const Transform view = viewTransform();
    const Vec2 corner = state<View>().size * .5f;
    LevelView shown{.height = view(corner).y - view(-corner).y};
    if (!shown.isTall()) return shown;
    const float spare = shown.height - DesignedView.y / PixelsPerUnit;
    // A spare height of 4 gives a drop of .424 and a scale of 1.112, both just within their
    // limits.
    shown.counterDrop = std::min(.106f * spare, MostDrop);
    shown.customers = 1 + std::min(.028f * spare, MostGrowth);
    return shown;
}

}  // namespace vantorel
