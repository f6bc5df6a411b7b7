// Draws the object tree, and passes each component the context it draws in.
#pragma once
#include <string>
#include <vector>

#include "engine/data/describe.h"
#include "engine/draw/painter.h"

namespace engine {

class Component;
class Object;
class TouchSearch;

/// A named layer: `canvas.layer = "supreme"`. A later layer is drawn over all earlier ones.
class SortingLayer {
public:
    SortingLayer() = default;  // the first one
    SortingLayer(const char* name) : SortingLayer(std::string(name)) {}
    SortingLayer(const std::string& name);  // throws for an unknown one
    const std::string& name() const;
    int index() const { return index_; }
    bool operator==(const SortingLayer&) const = default;

    /// Returns all layer names, from back to front. Change them only before the first scene is loaded.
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

/// The drawing context. Changes made in Component::surround apply to the whole object with its children,
/// and those made in Component::draw to the object's later components and its children.
struct Drawing {
    Painter& painter;
    Transform transform{};           // of the object
    Box area{};                      // its rectangle, in its own coordinates
    Colour tint{};                   // from the groups above
    float pixels = PixelsPerUnit;    // reference pixels per unit: 1 under a canvas
    Sorting sorting{};               // for components without an order of their own
    float grey = 0;                  // 1 draws in greyscale, for disabled objects
    Vec2 childShift{};               // moves the label of a pressed button
    float childAlpha = 1;            // fades the label of a disabled button
    float childGrey = 0;             // greys the label of a disabled button
    bool touchable = true;           // false below a group that lets touches through
    TouchSearch* touches = nullptr;  // set during a hit test, when nothing is drawn

    /// Makes the component touchable inside `part`, except where something covers it.
    void addHitArea(Component&, const Box& part) const;
    void sort(Sorting);  // for the whole object
    /// Returns the sorting for a component with its own layer and order. Under a canvas, the order is relative to it.
    Sorting own(SortingLayer layer, int order) const {
        return pixels == 1 ? Sorting{sorting.layer, sorting.order + order} : Sorting{layer.index(), order};
    }
    /// Calls `draw` with another sorting, then restores the current one.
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
