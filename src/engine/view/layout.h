// Arranges objects in rows, columns and grids, and sizes objects to fit their contents.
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

/// The base of components that run in the layout phase of each frame.
class Arranged : public Component {
    COMPONENT(Arranged)

    virtual bool measure() { return false; }  // sets sizes, children first; true when something changed
    virtual bool arrange() { return false; }  // sets positions, parents first
    virtual void forget() {}                  // discards the positions it has cached

    void onEnable() override;
    void onDisable() override;
};

/// Lines up the active children of its object. It moves a child only when its computed position changes, so
/// animations can move children freely in between.
class Layout : public Arranged, public Measured {
    COMPONENT_FROM(Layout, Arranged, kind, padding, gap, align, verticalAlign, stretch, backwards, cell, columns)
    INNER_ENUM(Kind, Row, Column, Grid)

    Kind kind = Kind::Row;
    Box padding;  // left, bottom, right, top
    Vec2 gap;
    float align = .5f, verticalAlign = .5f;  // 0 left or bottom, .5 middle, 1 right or top
    bool stretch = false;                    // children fill a row's height or a column's width
    bool backwards = false;                  // reverses the order of the children, in a grid within each row
    Vec2 cell{100, 100};                     // of a grid
    int columns = 0;                         // of a grid; 0: as many as fit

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

/// Controls how the parent's Layout treats this child.
class LayoutItem : public Component {
    COMPONENT(LayoutItem, ignored, grow)

    bool ignored = false;  // true: the Layout leaves it alone
    float grow = 0;        // its share of the spare length of the row or column
};

/// Resizes its object to the preferred size of the Text, Image or Layout on it.
class FitSize : public Arranged {
    COMPONENT_FROM(FitSize, Arranged, width, height, padding, least, most)

    bool width = true, height = true;
    Vec2 padding;      // on both sides together
    Vec2 least, most;  // 0: no limit

    bool measure() override;
};

/// Runs the layout phase of a frame.
struct Layouts {
    std::vector<Ref<Canvas>> canvases;
    std::vector<Ref<Arranged>> arranged;
    void step();
};

/// Lays out `top` and its descendants at once, instead of at the end of the frame.
void layoutNow(Object& top);

}  // namespace engine
