/*
 * Draws the dimmed area as one triangle mesh, without a mask. The screen is cut into horizontal
 * bands at heights where the holes' outlines bend, and each band is filled from left to right with
 * quads that stop at a hole's left edge and go on from its right edge. Slanted quad sides
 * approximate the rounded ends, so more bands make smoother curves.
 */
#include "ui/tutorial/spotlight.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/view/draw_tree.h"

namespace vantorel {

DEFINE_COMPONENT(Spotlight)

namespace {

constexpr int BandsInACorner = 12;

float radiusOf(const Box& hole) { return std::min(hole.size().x, hole.size().y) / 2; }

/// Returns how far the hole's outline lies inside its rectangle at this height.
float insetAt(const Box& hole, float y) {
    // For a hole 100 wide and 40 high the radius is 20. At its lowest edge the rise is 20 and the
    // inset 20; 4 higher, the rise is 16 and the inset 20 - 12 = 8; from 20 upwards the rise is 0
    // and the side is straight until the upper corner begins.
    const float radius = radiusOf(hole);
    const float rise = std::max({0.f, hole.min.y + radius - y, y - hole.max.y + radius});
    return radius - std::sqrt(std::max(0.f, radius * radius - rise * rise));
}

/// Returns the sorted heights between which every outline is close to a straight line.
std::vector<float> bandEdges(const Box& screen, const std::vector<Box>& holes) {
    std::vector<float> edges{screen.min.y, screen.max.y};
    for (const Box& hole : holes)
        for (int i = 0; i <= BandsInACorner; i++) {
            // Equal steps of the angle put the edges closer together near the hole's ends, where
            // the outline turns fastest. With radius 20, step 0 gives depth 0, step 6 about 5.9
            // and step 12 the full 20.
            const float depth =
                radiusOf(hole) * (1 - std::cos(std::numbers::pi_v<float> / 2 * float(i) / BandsInACorner));
            edges.insert(edges.end(), {hole.min.y + depth, hole.max.y - depth});
        }
    std::ranges::sort(edges);
    return edges;
}

}  // namespace

void Spotlight::draw(Drawing& drawing) {
    if (drawing.touches) {
        if (touchable) drawing.addHitArea(*this, drawing.area);
        return;
    }
    // The drawing's coordinates begin at the camera, and those of objects don't.
    const auto drawn = [&, here = object().world()](const Object& shown) {
        const auto place = [&](Vec2 corner) { return drawing.transform(here.inverse(shown.world()(corner))); };
        return Box{place(shown.box().min), place(shown.box().max)};
    };
    const Box screen = drawn(object());
    std::vector<Box> open;
    for (const auto& hole : holes)
        if (hole->activeInTree()) open.push_back(drawn(*hole));
    // The fill below moves only to the right, so it has to meet the holes in the order of their
    // left edges.
    std::ranges::sort(open, {}, [](const Box& hole) { return hole.min.x; });

    std::vector<MeshVertex> mesh;
    const std::vector<float> edges = bandEdges(screen, open);
    for (size_t i = 1; i < edges.size(); i++) {
        const float bottom = edges[i - 1], top = edges[i];
        Vec2 bottomLeft{screen.min.x, bottom}, topLeft{screen.min.x, top};
        auto fillUpTo = [&](float bottomX, float topX) {
            // The maximum keeps a quad from running backwards when holes overlap. With holes from
            // 100 to 200 and from 150 to 250, the second fill is clamped to 200 and has no width,
            // and the next one starts at 250.
            const Vec2 bottomRight{std::max(bottomLeft.x, bottomX), bottom}, topRight{std::max(topLeft.x, topX), top};
            for (Vec2 corner : {bottomLeft, bottomRight, topRight, bottomLeft, topRight, topLeft})
                mesh.push_back({corner, {}, drawing.tint * colour});
        };
        for (const Box& hole : open) {
            // Each hole's lower and upper ends are band edges themselves, so a band lies wholly
            // inside a hole's height or wholly outside it.
            if (top <= hole.min.y || bottom >= hole.max.y) continue;
            fillUpTo(hole.min.x + insetAt(hole, bottom), hole.min.x + insetAt(hole, top));
            bottomLeft.x = std::max(bottomLeft.x, hole.max.x - insetAt(hole, bottom));
            topLeft.x = std::max(topLeft.x, hole.max.x - insetAt(hole, top));
        }
        // Closes the band up to the screen's right side; a band without holes becomes a single
        // quad.
        fillUpTo(screen.max.x, screen.max.x);
    }
    drawing.painter.triangles(nullptr, mesh);
}

}  // namespace vantorel
