// Arranges the stations of a kitchen for a window that is taller than the designed view.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/base/math.h"

namespace vantorel {

/// Something on the worktop, in the kitchen's coordinates and as laid out for the designed view.
struct Station {
    Box box;
    int dish = 0;  // stations of one dish stay together
    bool isBack = false;
    bool isMachine = false;  // it rises over its row
    bool isOpen = true;      // false: the player's level is still too low for it
};

/// Each large dish gets a row of its own, and small dishes share one. Rows are then shorter than the designed ones, so
/// everything on them can grow. Which dish stands in which row doesn't depend on the window.
///
/// While so many dishes are closed that the others can grow much more, only what is open has a place.
class KitchenRows {
public:
    static bool isInBackRow(const Box& designed);

    KitchenRows(std::vector<Station>, const Box& dustbin);

    struct Layout {
        float scale = 1;
        std::vector<Vec2> corners;  // the lower left corner of each station, and then of the dustbin
        float front = 0;            // the worktop's front edge, with cupboards below it
        bool showsAll = true;       // false: closed stations have no place
        std::vector<Vec2> spare;    // where the foot of a decoration can stand beside short rows
    };
    /// `counter` and `floor` are the lower edges of the counter and of the window.
    Layout layOut(float counter, float floor) const;

private:
    /// Stations that overlap, such as a stove's slots. They move as one.
    struct Part {
        std::vector<size_t> stations{};
        float left = 0, right = 0;
        float gap = 0;      // to the part before it
        float stretch = 0;  // the gap's share of a row's spare width
    };
    /// Neighbouring parts that belong to one dish.
    struct Group {
        std::vector<Part> parts{};
        int dish = 0;
        bool isBack = false;
        float width = 0, middle = 0;
        void measure();
    };
    using Row = std::vector<const Group*>;

    bool hasClosedDish() const;
    void arrange();
    std::vector<Group> findGroups(bool back) const;
    void splitLoneDish();
    std::vector<Row> choose(const std::vector<Group>&) const;
    float disorder(const std::vector<Row>&) const;
    float width(const Row&, bool isFront) const;
    float heightOf(const Row& backRow) const;
    float scale(const std::vector<Row>&, float height) const;
    float growth(const std::vector<Row>&) const;
    void standInLine(const Row&, bool isFront, float line, float whole, Layout&) const;

    std::vector<Station> stations_;
    Box dustbin_;
    bool showsAll_ = true;  // false: only the open stations have a place
    float feet_[2] = {};    // the lower edges of the designed front and back row
    std::vector<Group> groups_;
    std::vector<Row> rows_;  // from back to front
};

}  // namespace vantorel
