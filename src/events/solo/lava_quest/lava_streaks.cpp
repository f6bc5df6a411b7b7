/*
 * Draws drifting waves of light without storing any of them. Each frame works out every wave anew
 * from the clock and a fixed random seed, and then paints them all as one mesh.
 */
#include "events/solo/lava_quest/lava_streaks.h"

#include <cmath>
#include <numbers>

#include "engine/base/random.h"
#include "engine/scene/game.h"
#include "engine/view/draw_tree.h"

namespace vantorel {

DEFINE_COMPONENT(LavaStreaks)

void LavaStreaks::draw(Drawing& drawing) {
    const Picture* shown = picture.get();
    if (drawing.touches || !shown) return;
    const Box area = object().box();
    const double now = gameClock().realTime;

    mesh_.clear();
    Random random(7);  // the same places in every frame
    for (int i = 0; i < count; i++) {
        // Each wave has its own strip of the depth: of 16 waves, number 4 lies between .25 and
        // .3125. Squaring keeps more of them small and slow.
        const float lane = (float(i) + random.range(0.f, 1.f)) / float(count), near = lane * lane;
        const float width = lerp(100, 330, near) * random.range(.7f, 1.3f), start = random.range(0.f, 1.f);
        const float period = random.range(5.f, 9.f), phase = random.range(0.f, 1.f), speed = lerp(.012f, .05f, near);

        // A wave lives for one period, and then begins anew elsewhere in its lane.
        const double lives = now / period + phase;
        const auto life = float(lives - std::floor(lives));
        // At 20 s, a period of 8 and a phase of .25 give 2.75 lives: this one is .75 over, and its
        // jump is .236.
        const float jump = float(std::fmod(std::floor(lives) * .618, 1));
        const float along = std::fmod(start + jump + life * period * speed, 1.f);
        // Runs from -.1 to 1.1 of the width, so that waves cross the side edges.
        const Vec2 middle = area.min + area.size() * Vec2{along * 1.2f - .1f, 1 - lerp(lane, near, .6f)};
        const Vec2 half = Vec2{width, width * .13f} / 2 * (.8f + .2f * life);

        Colour light = drawing.tint;
        // Is 0 at both ends of a life, which hides the jump to the next place.
        light.a *= std::sin(life * std::numbers::pi_v<float>);
        for (Vec2 corner : {Vec2{0, 0}, {1, 0}, {1, 1}, {0, 0}, {1, 1}, {0, 1}})
            mesh_.push_back({drawing.transform(middle + (corner * 2 - Vec2{1, 1}) * half), corner, light});
    }
    drawing.painter.triangles(shown, mesh_);
}

}  // namespace vantorel
