// What a component is told when it draws itself.
#pragma once
#include <string>
#include <vector>

#include "engine/data/describe.h"
#include "engine/draw/painter.h"

namespace engine {

class Component;
class Object;
class TouchSearch;

/// A layer by its name: `canvas.layer = "supreme"`. All of a later layer lies over all of an earlier one.
class SortingLayer {
public:
    SortingLayer() = default;  // the first one
    SortingLayer(const char* name) : SortingLayer(std::string(name)) {}
    SortingLayer(const std::string& name);  // throws for an unknown one
    const std::string& name() const;
    int index() const { return index_; }
    bool operator==(const SortingLayer&) const = default;

    /// All of the run, from back to front. Set before its first scene.
    static std::vector<std::string>& names();

private:
    int index_ = 0;
};

template <>
struct Codec<SortingLayer> {
    static void read(const Data& data, SortingLayer& value, const Reading&) { value = SortingLayer(data.asText()); }
    static Data write(const SortingLayer& value, Enums) { return value.name(); }
};

struct Sorting {
    int layer = 0, order = 0;
    bool operator==(const Sorting&) const = default;
};

/// Changes made in Component::surround hold for the whole object with its children, those made in Component::draw for
/// the object's later components and its children.
struct Drawing {
    Painter& painter;
    Transform transform{};           // of the object
    Box area{};                      // its rectangle, in its own coordinates
    Colour tint{};                   // from the groups above
    float pixels = PixelsPerUnit;    // reference pixels in a unit of `place`: 1 below a canvas
    Sorting sorting{};               // of all that doesn't sort itself
    float grey = 0;                  // 1: without colour, as disabled things are
    Vec2 childShift{};               // a pressed button's label sinks into it
    float childAlpha = 1;            // a disabled one's turns pale
    float childGrey = 0;             // and loses its colour
    bool touchable = true;           // false below a group that lets touches through
    TouchSearch* touches = nullptr;  // set while a touch looks for its target, instead of drawing

    /// The component can be touched inside `part`, where nothing lies over it.
    void addHitArea(Component&, const Box& part) const;
    void sort(Sorting);  // for the whole object
    /// Where a thing with a layer and an order of its own lies. Below a canvas the order counts from the canvas's.
    Sorting own(SortingLayer layer, int order) const {
        return pixels == 1 ? Sorting{sorting.layer, sorting.order + order} : Sorting{layer.index(), order};
    }
    /// Draws something there.
    template <class Draw>
    void sorted(Sorting wanted, Draw&& draw) const {
        painter.sort(wanted.layer, wanted.order);
        draw();
        painter.sort(sorting.layer, sorting.order);
    }
};

/// Draws the tree below `top` in the order of its children.
void drawTree(Object& top, const Drawing&);

}  // namespace engine
