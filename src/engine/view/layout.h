// Rows, columns and grids, and things that are as large as what they hold.
#pragma once
#include <vector>

#include "engine/base/math.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"

namespace engine {

class Canvas;

/// A component that knows how large its object should be.
class Measured {
public:
    virtual ~Measured() = default;
    virtual Vec2 wantedSize(float widthLimit) = 0;  // 0: no limit
};

/// Takes part in the layout of each frame.
class Arranged : public Component {
    COMPONENT(Arranged)

    virtual bool measure() { return false; }  // sizes, from the innermost outwards; true when something changed
    virtual bool arrange() { return false; }  // places, from the outermost inwards
    virtual void forget() {}                  // what it has placed before

    void onEnable() override;
    void onDisable() override;
};

/// Lines up the switched-on children of its object. It moves them only when their place in the line changes, so
/// animations may carry them away and back.
class Layout : public Arranged, public Measured {
    COMPONENT_FROM(Layout, Arranged, kind, padding, gap, align, verticalAlign, stretch, backwards, cell, columns)
    INNER_ENUM(Kind, Row, Column, Grid)

    Kind kind = Kind::Row;
    Box padding;  // left, bottom, right, top
    Vec2 gap;
    float align = .5f,
          verticalAlign = .5f;  // of what is smaller than the room: 0 left or bottom, .5 middle, 1 right or top
    bool stretch = false;       // children fill the room across the line
    bool backwards = false;     // the first child stands last
    Vec2 cell{100, 100};        // of a grid
    int columns = 0;            // of a grid; 0: as many as fit

    bool arrange() override;
    void forget() override { placed_.clear(); }
    Vec2 wantedSize(float widthLimit) override;

private:
    struct Placed {
        const Object* child;
        Vec2 position;
    };
    std::vector<Object*> line() const;
    int columnsIn(float width) const;
    bool put(size_t index, Object& child, const Box& area, bool resize);
    std::vector<Placed> placed_;
};

/// A child's wishes to the Layout above it.
class LayoutItem : public Component {
    COMPONENT(LayoutItem, ignored, grow)

    bool ignored = false;  // stands where it wants
    float grow = 0;        // its share of the room that is left along the line
};

/// Makes its object as large as the Text, Image or Layout on it wants to be.
class FitSize : public Arranged {
    COMPONENT_FROM(FitSize, Arranged, width, height, padding, least, most)

    bool width = true, height = true;
    Vec2 padding;      // on both sides together
    Vec2 least, most;  // 0: no limit

    bool measure() override;
};

/// The layout phase of a frame.
struct Layouts {
    std::vector<Ref<Canvas>> canvases;
    std::vector<Ref<Arranged>> arranged;
    void step();
};

/// Now, instead of at the end of the frame.
void layoutNow(Object& top);

}  // namespace engine
