// What components draw with: quads in one sorted list, drawn with as few calls as their order allows.
#pragma once
#include <span>

#include "engine/base/math.h"
#include "engine/draw/pictures.h"

namespace engine {

struct TextBlock;

/// How a picture is shown.
struct Show {
    Colour tint{};
    float grey = 0;            // 1: without colour, as disabled things are
    Box part{{0, 0}, {1, 1}};  // the visible part, for bars that fill
    float wedge = 1;           // the visible part of a full turn, clockwise from the top, for round timers
    bool solid = false;        // hides all that is behind it and needs no blending
    bool endless = false;      // its outermost pixels go on to the ends of the window
};

struct Corner {
    Vec2 at;       // in world units
    Vec2 picture;  // 0..1 inside it, from its lower left corner
    Colour colour;
};

class Painter {
public:
    virtual ~Painter() = default;

    /// Draws into `area`, given in the coordinates of `place`. Sliced pictures stretch in their middle only.
    /// `pixels`: how many reference pixels one unit of `place` counts at its natural size; 100 in the world, 1 in a
    /// canvas.
    virtual void picture(const Picture&, const Transform& transform, const Box& area, float pixels,
                         const Show& = {}) = 0;
    virtual void box(const Transform&, const Box& area, Colour) = 0;
    virtual void text(const TextBlock&, const Transform&, Vec2 upperLeft, Colour tint = {}) = 0;
    /// Three corners each; plain colour without a picture.
    virtual void triangles(const Picture*, std::span<const Corner>) = 0;

    /// Things are drawn by layer, then order, then as they come. A group is sorted inside itself and takes one
    /// place among its neighbours.
    virtual void sort(int layer, int order) = 0;  // for what follows, until changed or the group ends
    virtual void beginGroup(int layer, int order) = 0;
    virtual void endGroup() = 0;

    /// Only what lies inside `area` is seen until the matching endClip. Clips nest.
    virtual void beginClip(const Transform&, const Box& area) = 0;
    virtual void endClip() = 0;
};

}  // namespace engine
