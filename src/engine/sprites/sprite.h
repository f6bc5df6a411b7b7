// Pictures of the world, sorted by layer and order.
#pragma once
#include "engine/assets/picture_name.h"
#include "engine/scene/component.h"
#include "engine/view/draw_tree.h"

namespace engine {

class Sprite : public Component {
    COMPONENT(Sprite, picture, colour, grey, flipX, flipY, solid, endless, layer, order)

    PictureName picture;  // drawn around the pivot in its natural size, or as large as the object when that has a size
    Colour colour;
    float grey = 0;  // 1: without colour
    bool flipX = false, flipY = false;
    bool solid = false;    // a full-screen background that hides all behind it
    bool endless = false;  // its edges go on where a window of another shape shows more than was drawn
    SortingLayer layer;
    int order = 0;

    void draw(Drawing&) override;
};

/// Sorts what is below its object inside itself and gives it one place among the others: a customer with all his parts.
class SortingGroup : public Component {
    COMPONENT(SortingGroup, layer, order)

    SortingLayer layer;
    int order = 0;

    void surround(Drawing&) override;
    void drawn(Drawing&) override;
};

}  // namespace engine
