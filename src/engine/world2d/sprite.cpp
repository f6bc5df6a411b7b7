/*
 * Draws a picture at its object's place, and lets a group sort its content as one unit. A sprite
 * adds nothing during a touch pass.
 */
#include "engine/world2d/sprite.h"

#include "engine/object.h"

namespace engine {

void Sprite::draw(Drawing& drawing) {
    const Picture* shown = picture.get();
    if (!shown || drawing.touches) return;
    Box area = drawing.area;
    if (area.size() == Vec2{}) {
        Vec2 size = shown->size / drawing.pixels, pivot = object().pivot;
        area = {-(size * pivot), size * (Vec2{1, 1} - pivot)};
    }
    Place place = drawing.place;
    // Axis and area are mirrored together. An area from -1 to 3 becomes -3 to 1 on the reversed
    // axis, which covers the same spot with the picture turned round.
    if (flipX) place.right = -place.right;
    if (flipY) place.up = -place.up;
    if (flipX) area = {{-area.max.x, area.min.y}, {-area.min.x, area.max.y}};
    if (flipY) area = {{area.min.x, -area.max.y}, {area.max.x, -area.min.y}};

    drawing.painter.sort(layer.place(), order);
    drawing.painter.picture(*shown, place, area, drawing.pixels,
                            {.tint = drawing.tint * colour, .grey = std::max(grey, drawing.grey), .solid = solid});
    // Restores the surrounding sorting, so the sprite's own doesn't leak into what is drawn next.
    drawing.painter.sort(drawing.sorting.layer, drawing.sorting.order);
}

void SortingGroup::surround(Drawing& drawing) {
    drawing.painter.beginGroup(layer.place(), order);
    drawing.sort({});
}

void SortingGroup::drawn(Drawing& drawing) { drawing.painter.endGroup(); }

}  // namespace engine
