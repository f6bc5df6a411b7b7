/*
 * Turns the attributes of an element into an object's anchors, size, position and pivot. Mock-up
 * coordinates count pixels from the parent's top left corner, while objects count units from the
 * bottom, so placeAt() and hingeAt() convert them with the size that the parent has by design.
 * That size is found by climbing through the parents, which therefore need their own transforms
 * first.
 */
#include "engine/loading/attributes.h"

#include <algorithm>

#include "engine/assets/picture_name.h"
#include "engine/scene/world.h"
#include "engine/view/canvas.h"

namespace engine {

namespace {

bool fillsTheView(const Object& object) {
    const Canvas* canvas = object.get<Canvas>();
    return canvas && !canvas->inWorld && !(object.parent() && object.parent()->getInParents<Canvas>());
}

/// Returns the size as in the mock-ups, regardless of the size of the window.
Vec2 designedSize(const Object& object) {
    // The real size of such a canvas may follow the window, so its reference size stands in for it
    // and ends the climb.
    if (fillsTheView(object)) return object.get<Canvas>()->reference;
    if (!object.parent() || &object == &world().scene()) return DesignedView / PixelsPerUnit;
    // With equal anchors nothing stretches, so the parent's size doesn't matter.
    if (object.anchorMin == object.anchorMax) return object.size;
    return object.size + (object.anchorMax - object.anchorMin) * designedSize(*object.parent());
}

/// Returns the height of the object's picture divided by its width.
float proportionsOf(const Object& object) {
    // The comparison of the codec proves that the field is a PictureName, which the cast relies
    // on.
    for (const auto& component : object.components())
        if (const Field* field = component->fields().find("picture"); field && field->codec == &anyCodec<PictureName>)
            if (const Picture* picture = static_cast<const PictureName*>(field->in(component.get()))->get())
                return picture->size.y / picture->size.x;
    throw DataError("the height 0 is for objects with a picture, which then keeps its proportions");
}

// "top fill" gives the anchors (0, 1) and (1, 1), a strip along the top edge. "centre" sets
// nothing, and of two opposite words the last one wins.
void anchorTo(Object& object, const std::vector<std::string>& words) {
    std::optional<float> x, y;
    bool fill = false;
    for (const std::string& word : words) {
        if (word == "left" || word == "right")
            x = word == "right";
        else if (word == "top" || word == "bottom")
            y = word == "top";
        else if (word == "fill")
            fill = true;
        else if (word != "centre")
            throw DataError("an anchor is left, right, top, bottom, centre or fill, not '" + word + "'");
    }
    // A direction that isn't named is centred or filled.
    object.anchorMin = {x.value_or(fill ? 0 : .5f), y.value_or(fill ? 0 : .5f)};
    object.anchorMax = {x.value_or(fill ? 1 : .5f), y.value_or(fill ? 1 : .5f)};
}

void placeAt(Object& object, const std::vector<float>& at) {
    if (at.size() != 2 && at.size() != 4) throw DataError("'at' is left, top, width and height, or the first two");
    float unit = 1 / pixelsPerUnit(*object.parent());
    Vec2 outer = designedSize(*object.parent()), stretch = (object.anchorMax - object.anchorMin) * outer;
    if (at.size() == 4) {
        // A width of 200 and a picture of 50 x 25 give the height 200 * .5 = 100.
        float height = at[3] != 0 ? at[3] : at[2] * proportionsOf(object);
        object.size = Vec2{at[2], height} * unit - stretch;
    }
    // For example, 100 pixels per unit, a parent of 8 x 6, centred anchors and pivot, and the
    // numbers 10, 20, 200, 100 give a full size of 2 x 1, the lower left corner (.1, 4.8) and the
    // position (.1 + 1 - 4, 4.8 + .5 - 3) = (-2.9, 2.3).
    Vec2 full = object.size + stretch, lowerLeft{at[0] * unit, outer.y - at[1] * unit - full.y};
    Vec2 anchorPoint = outer * (object.anchorMin + (object.anchorMax - object.anchorMin) * object.pivot);
    object.position = lowerLeft + full * object.pivot - anchorPoint;
}

void hingeAt(Object& object, const std::vector<float>& hinge) {
    if (hinge.size() != 2) throw DataError("'hinge' is a point: left and top");
    float unit = 1 / pixelsPerUnit(*object.parent());
    Vec2 outer = designedSize(*object.parent());
    if (outer.x == 0 || outer.y == 0) throw DataError("'hinge' is for children of objects with a size");
    object.anchorMin = object.size = object.position = {};
    object.anchorMax = {1, 1};
    // In a parent of 8 x 6 with 100 pixels per unit, the hinge 200, 150 becomes the pivot (2 / 8,
    // 1 - 1.5 / 6) = (.25, .75).
    object.pivot = {hinge[0] * unit / outer.x, 1 - hinge[1] * unit / outer.y};
}

}  // namespace

void Attributes::describeRecord(Fields& fields) const {
    fields.add(this,
               "id, template, name, tag, active, position, scale, size, pivot, rotation, anchors, anchor, at, hinge",
               id, templateName, name, tag, active, position, scale, size, pivot, rotation, anchors, anchor, at, hinge);
}

void Attributes::applyTransform(Object& object) const {
    object.scale = scale.value_or(object.scale);
    object.rotation = rotation.value_or(object.rotation);
    object.pivot = pivot.value_or(object.pivot);
    object.size = size.value_or(object.size);
    object.position = position.value_or(object.position);
    // The order matters: placeAt() reckons with the anchors, the pivot and, when it gets two
    // numbers, the size. hingeAt() comes last and replaces all of these.
    if (!anchor.empty()) anchorTo(object, anchor);
    if (anchors) object.anchorMin = anchors->min, object.anchorMax = anchors->max;
    if (!at.empty()) placeAt(object, at);
    if (!hinge.empty()) hingeAt(object, hinge);
}

}  // namespace engine
