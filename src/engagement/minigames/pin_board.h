// The rules of the pin puzzle. They need no screen. docs/minigames.md explains how a board is written.
//
//     PinBoard board(rows);
//     board.pull(0);
//     while (board.step()) {}
//     if (board.outcome() == PinOutcome::Won) celebrate();
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/data/describe.h"

namespace vantorel {

ENUM(PinOutcome, Playing, Won, FigureBurnt, TreasureBurnt, NoPinLeft)

class PinBoard {
public:
    struct Cell {
        int x = 0, y = 0;  // from the upper left corner
        bool operator==(const Cell&) const = default;
    };
    struct Pin {
        char letter = 0;
        Cell handle, tip;
        bool pulled = false;
    };
    enum class Liquid { Water, Fire, Steam };  // steam is fire that was put out; it takes no room
    struct Drop {
        Cell cell;
        Liquid liquid;
    };

    /// The figure and the treasure are squares of this many cells a side. Their cell is the middle of the lowest row.
    static constexpr int BodySize = 3;

    /// Throws a DataError for a board that is malformed or leaks.
    explicit PinBoard(std::vector<std::string> rows);

    /// Returns false, and does nothing, when the pin is gone or the game is over.
    bool pull(size_t pin);
    /// Moves everything by at most one cell. Returns false when all is at rest. Things still fall after the end.
    bool step();

    PinOutcome outcome() const { return outcome_; }
    const std::vector<Pin>& pins() const { return pins_; }     // in the order of their letters
    const std::vector<Drop>& drops() const { return drops_; }  // each keeps its index
    Cell figure() const { return figure_; }
    Cell treasure() const { return treasure_; }

    int width() const { return width_; }
    int height() const { return int(rows_.size()); }
    bool isWall(Cell cell) const { return at(cell) == '#'; }
    bool isOutside(Cell) const;
    bool isEmpty(Cell) const;  // a drop could move here
    bool holds(Cell, Liquid) const;
    /// True when there is fire on the body at this cell, or at most `margin` cells from it.
    bool isFireNear(Cell body, int margin) const;

private:
    char at(Cell) const;
    bool isSolid(Cell) const;
    bool fits(Cell body) const;
    Cell onlyCellOf(char sign) const;
    void readPin(char letter);
    void checkForLeaks() const;

    bool flow();
    std::optional<Cell> nextCellOf(Cell drop) const;
    bool putOutFire();
    bool fall(Cell& body) const;
    bool canWalkToTreasure() const;

    std::vector<std::string> rows_;  // a pulled pin's cells become '.'
    int width_ = 0;
    std::vector<Pin> pins_;
    std::vector<Drop> drops_;
    Cell figure_, treasure_;
    PinOutcome outcome_ = PinOutcome::Playing;
};

}  // namespace vantorel
