/*
 * Turns a picture into a sorted item of the drawing pass, and brackets a group's descendants so
 * that the painter gets them as one item. surround() opens the painter's group and starts a fresh
 * sorting, and drawn() has to close it.
 */
#include "engine/sprites/sprite.h"

#include "engine/scene/object.h"

namespace engine {

DEFINE_COMPONENT(Sprite)
DEFINE_COMPONENT(SortingGroup)

void Sprite::draw(Drawing& drawing) {
    const Picture* shown = picture.get();
    if (!shown || drawing.touches) return;
    Box area = drawing.area;
    if (area.size() == Vec2{}) {
        // A picture 200 pixels wide at 100 per unit, with its pivot at .5, reaches from -1 to 1.
        Vec2 size = shown->size / drawing.pixels, pivot = object().pivot;
        area = {-(size * pivot), size * (Vec2{1, 1} - pivot)};
    }
    Transform transform = drawing.transform;
    if (flipX) transform.right = -transform.right;
    if (flipY) transform.up = -transform.up;
    // Mirrors the area as well as the axis, so the picture turns around but keeps its place.
    if (flipX) area = {{-area.max.x, area.min.y}, {-area.min.x, area.max.y}};
    if (flipY) area = {{area.min.x, -area.max.y}, {area.max.x, -area.min.y}};

    PictureOptions how{
        .tint = drawing.tint * colour, .grey = std::max(grey, drawing.grey), .solid = solid, .endless = endless};
    drawing.sorted(drawing.own(layer, order),
                   [&] { drawing.painter.picture(*shown, transform, area, drawing.pixels, how); });
}

void SortingGroup::surround(Drawing& drawing) {
    Sorting transform = drawing.own(layer, order);
    drawing.painter.beginGroup(transform.layer, transform.order);
    drawing.sort({});
}

void SortingGroup::drawn(Drawing& drawing) { drawing.painter.endGroup(); }

}  // namespace engine
