// The interface that components draw with. Calls are sorted, and batched as far as their order allows.
#pragma once
#include <span>

#include "engine/base/math.h"
#include "engine/draw/pictures.h"

namespace engine {

struct TextBlock;

/// Options for drawing a picture.
struct PictureOptions {
    Colour tint{};
    float grey = 0;            // 1 removes all colour, as for disabled widgets
    Box part{{0, 0}, {1, 1}};  // the visible part, for bars that fill
    float wedge = 1;           // the visible part of a full turn, clockwise from the top, for round timers
    bool solid = false;        // the picture is opaque and needs no blending
    bool endless = false;      // its edge pixels are stretched to the edges of the window
};

struct MeshVertex {
    Vec2 at;       // in world units
    Vec2 picture;  // texture coordinates: 0..1 from the picture's lower left corner
    Colour colour;
};

class Painter {
public:
    virtual ~Painter() = default;

    /// Draws into `area`, given in the coordinates of `transform`. Sliced pictures stretch in their middle only.
    /// `pixels`: reference pixels per unit of `transform` when it is unscaled: 100 in the world, 1 in a
    /// canvas.
    virtual void picture(const Picture&, const Transform& transform, const Box& area, float pixels,
                         const PictureOptions& = {}) = 0;
    virtual void box(const Transform&, const Box& area, Colour) = 0;
    virtual void text(const TextBlock&, const Transform&, Vec2 upperLeft, Colour tint = {}) = 0;
    /// Draws one triangle for every three vertices. Without a picture they are filled with their colours.
    virtual void triangles(const Picture*, std::span<const MeshVertex>) = 0;

    /// Calls are drawn by layer, then by order, then in the order they were made. A group is sorted internally and
    /// counts as one item among its neighbours.
    virtual void sort(int layer, int order) = 0;  // applies until the next call or the end of the group
    virtual void beginGroup(int layer, int order) = 0;
    virtual void endGroup() = 0;

    /// Clips drawing to `area` until the matching endClip. Clips nest.
    virtual void beginClip(const Transform&, const Box& area) = 0;
    virtual void endClip() = 0;
};

}  // namespace engine
