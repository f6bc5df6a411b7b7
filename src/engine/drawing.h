// What a component is told when it draws itself.
#pragma once
#include <vector>

#include "engine/draw/painter.h"
#include "engine/math.h"

namespace engine {

class Component;
class Object;

/// Changes that a component makes here hold for its object's children too; `drawn` is called behind them.
struct Drawing {
    Painter& painter;
    Place place;            // of the object
    Box area;               // its rectangle, in its own coordinates
    Colour tint;            // from the groups above
    float pixels = 100;     // reference pixels in a unit of `place`: 100 in the world, 1 below a canvas
    bool touchable = true;  // false below a group that lets touches through
    /// Set while a touch looks for its target, instead of drawing: tell here what can be touched.
    std::vector<struct TouchTarget>* targets = nullptr;
};

/// Draws the tree below `top` in the order of its children.
void drawTree(Object& top, Drawing);

}  // namespace engine
