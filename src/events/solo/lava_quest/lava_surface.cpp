/*
 * Draws the lake as a grid whose corners stay in place while the picture slides beneath them. Each
 * frame first works out every grid corner, and then splits the cells into triangles for two
 * meshes. One carries the picture, and the other a moving glow on top.
 */
#include "events/solo/lava_quest/lava_surface.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "engine/view/draw_tree.h"

namespace vantorel {

DEFINE_COMPONENT(LavaSurface)

namespace {

// Makes 280 cells with 6 corners each, so either mesh has 1680 vertices.
constexpr int Columns = 28, Rows = 10;
constexpr float Pi = std::numbers::pi_v<float>;

/// Moves a point of the picture along with the waves. The edges stay where they are.
Vec2 flowing(Vec2 at, float time) {
    // Is 1 in the middle and 0 at the edges. The picture therefore shifts by at most .018 along
    // and .022 across.
    const float inside = std::sin(Pi * at.x) * std::sin(Pi * at.y);
    const float along = std::sin(at.y * 17 + time * .9f) + std::sin(at.x * 11 - time * .6f);
    const float across = std::sin(at.x * 23 + time * 1.3f) + std::sin(at.y * 9 + at.x * 7 + time * .7f);
    return at + Vec2{along * .009f, across * .011f} * inside;
}

/// Returns how bright the travelling glow is at a point, from 0 to 1.
float glowAt(Vec2 at, float time) {
    const float wave = std::sin(at.x * 9 + at.y * 5 - time * .8f) * std::sin(at.y * 8 - at.x * 4 + time * .55f);
    // The product lies between -1 and 1. Cutting off its negative half leaves dark patches between
    // the glowing ones.
    return std::max(0.f, wave);
}

}  // namespace

void LavaSurface::draw(Drawing& drawing) {
    const Picture* shown = picture.get();
    if (drawing.touches || !shown) return;
    const Box area = object().box();
    // Wrapped each hour, because a large float would be too coarse for smooth waves.
    const float time = float(std::fmod(gameClock().realTime, 3600));

    // Neighbouring cells share these corners, so each is worked out once.
    std::array<std::array<MeshVertex, Columns + 1>, Rows + 1> grid;
    for (int row = 0; row <= Rows; row++)
        for (int column = 0; column <= Columns; column++) {
            const Vec2 at{float(column) / Columns, float(row) / Rows};
            grid[size_t(row)][size_t(column)] = {drawing.transform(area.min + at * area.size()), flowing(at, time),
                                                 drawing.tint};
        }

    mesh_.clear();
    light_.clear();
    for (size_t row = 0; row < Rows; row++)
        for (size_t column = 0; column < Columns; column++) {
            const MeshVertex &a = grid[row][column], &b = grid[row][column + 1], &c = grid[row + 1][column + 1],
                             &d = grid[row + 1][column];
            for (const MeshVertex* corner : {&a, &b, &c, &a, &c, &d}) {
                mesh_.push_back(*corner);
                Colour light = drawing.tint * glow;
                // Uses the shifted picture point, so that the glow bends with the lava. It reaches
                // at most half of its own opacity.
                light.a *= .5f * glowAt(corner->picture, time);
                light_.push_back({corner->at, {}, light});
            }
        }
    drawing.painter.triangles(shown, mesh_);
    drawing.painter.triangles(nullptr, light_);
}

}  // namespace vantorel
