// Draws pictures in the world, sorted by layer and order.
#pragma once
#include "engine/assets/picture_name.h"
#include "engine/scene/component.h"
#include "engine/view/draw_tree.h"

namespace engine {

class Sprite : public Component {
    COMPONENT(Sprite, picture, colour, grey, flipX, flipY, solid, endless, layer, order)

    PictureName picture;  // drawn around the pivot in its natural size, or as large as the object when that has a size
    Colour colour;
    float grey = 0;  // 1 removes all colour
    bool flipX = false, flipY = false;
    bool solid = false;    // an opaque full-screen background, drawn without blending
    bool endless = false;  // stretches its edge pixels to fill windows of any shape
    SortingLayer layer;
    int order = 0;

    void draw(Drawing&) override;
};

/// Sorts the object's descendants among themselves and draws them as one item, such as the body parts of a customer.
class SortingGroup : public Component {
    COMPONENT(SortingGroup, layer, order)

    SortingLayer layer;
    int order = 0;

    void surround(Drawing&) override;
    void drawn(Drawing&) override;
};

}  // namespace engine
