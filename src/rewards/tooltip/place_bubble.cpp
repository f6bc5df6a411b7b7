/*
 * Positions a bubble and its tip in the coordinates of the bubble's parent, with y pointing up.
 * One function picks the side that faces the target, from the half of the screen in which the
 * target lies. The other moves the bubble and then derives the tip from where the bubble ended up.
 * The bubble's size must be final before that.
 */
#include "rewards/tooltip/place_bubble.h"

#include <algorithm>

namespace vantorel {
namespace {

/// Returns the target's middle, measured from the middle of the screen.
Vec2 placeOf(const Object& target, const Object& screen) {
    return screen.world().inverse(target.world()(target.box().centre())) - screen.box().centre();
}

}  // namespace

BubbleSide sideTowardsMiddle(const Object& bubble, const Object& target, bool beside) {
    const Vec2 at = placeOf(target, *bubble.parent());
    if (beside) return at.x < 0 ? BubbleSide::Left : BubbleSide::Right;
    return at.y < 0 ? BubbleSide::Bottom : BubbleSide::Top;
}

void placeBubble(Object& bubble, Object& tip, const Object& target, BubbleSide facing) {
    constexpr float TipLength = 40, TipOverlap = 14, Corner = 60, Edge = 84;
    const Box area = bubble.parent()->box();
    const Vec2 at = placeOf(target, *bubble.parent());
    const Vec2 half = bubble.size / 2, reach = area.size() / 2 - half - Vec2{Edge, 0};
    // A bubble larger than the space gives a negative limit. It counts as zero, which centres the
    // bubble and keeps the bounds of std::clamp in order.
    auto within = [](float value, float limit) {
        return std::clamp(value, -std::max(0.f, limit), std::max(0.f, limit));
    };

    if (facing == BubbleSide::Top || facing == BubbleSide::Bottom) {
        const float side = facing == BubbleSide::Bottom ? 1 : -1;
        const float distance = half.y + TipLength + target.size.y / 2;
        bubble.position = {within(at.x, reach.x), within(at.y + side * distance, reach.y)};
        // The tip makes up for what the clamp took from the bubble. If the target is at 220 and
        // the bubble stops at 156, the tip moves 64 to the right, but not into the bubble's
        // corner.
        tip.position = {within(at.x - bubble.position.x, half.x - Corner), -side * (half.y + TipOverlap)};
        tip.rotation = side > 0 ? 0 : 180;
    } else {
        const float side = facing == BubbleSide::Left ? 1 : -1;
        const float scale = target.world().right.length() / bubble.parent()->world().right.length();
        const float distance = half.x + TipLength + target.size.x / 2 * scale;  // popups grow in a narrow window
        bubble.position = {within(at.x + side * distance, reach.x), within(at.y, reach.y)};
        tip.position = {-side * (half.x + TipOverlap), within(at.y - bubble.position.y, half.y - Corner)};
        tip.rotation = side > 0 ? -90 : 90;
    }
}

}  // namespace vantorel
