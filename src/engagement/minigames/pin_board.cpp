/*
 * Simulates water, fire, a figure and a treasure that move through a grid of characters once pins
 * are pulled. The constructor checks the rows and reads pins, drops and the two bodies from them;
 * the rows remain the source for walls and standing pins. pull clears a pin's cells, and the
 * caller then repeats step until it returns false. A step moves the drops, lets water put out
 * fire, lowers the bodies and judges the outcome, and the figure walks only if nothing else moved.
 * Drops and bodies do not block each other.
 */
#include "engagement/minigames/pin_board.h"

#include <algorithm>
#include <cstdlib>
#include <string_view>
#include <utility>

namespace vantorel {
namespace {

using Cell = PinBoard::Cell;

// A pin and its handle share an index in the first two strings, so both must keep the same order.
constexpr std::string_view PinLetters = "abcdef", Handles = "ABCDEF", OtherSigns = " #.~*@$";

bool isAmong(char sign, std::string_view signs) { return signs.find(sign) != std::string_view::npos; }
Cell below(Cell cell) { return {cell.x, cell.y + 1}; }
int distance(Cell a, Cell b) { return std::abs(a.x - b.x) + std::abs(a.y - b.y); }

// Diagonal cells do not count as neighbours.
bool anyNeighbour(Cell cell, const auto& test) {
    return test(Cell{cell.x - 1, cell.y}) || test(Cell{cell.x + 1, cell.y}) || test(Cell{cell.x, cell.y - 1}) ||
           test(below(cell));
}

std::vector<Cell> cellsOf(const std::vector<std::string>& rows, char sign) {
    std::vector<Cell> cells;
    for (size_t y = 0; y < rows.size(); y++)
        for (size_t x = 0; x < rows[y].size(); x++)
            if (rows[y][x] == sign) cells.push_back({int(x), int(y)});
    return cells;
}

}  // namespace

// ---- reading a board

PinBoard::PinBoard(std::vector<std::string> rows) : rows_(std::move(rows)) {
    for (const std::string& row : rows_) {
        width_ = std::max(width_, int(row.size()));
        for (const char sign : row)
            if (!isAmong(sign, PinLetters) && !isAmong(sign, Handles) && !isAmong(sign, OtherSigns))
                throw DataError(std::string("a board has the unknown sign '") + sign + "'");
    }
    figure_ = onlyCellOf('@');
    treasure_ = onlyCellOf('$');
    if (!fits(figure_) || !fits(treasure_)) throw DataError("a board has no room for its figure or its treasure");
    for (const char letter : PinLetters) readPin(letter);
    for (const Cell cell : cellsOf(rows_, '~')) drops_.push_back({cell, Liquid::Water});
    for (const Cell cell : cellsOf(rows_, '*')) drops_.push_back({cell, Liquid::Fire});
    checkForLeaks();
}

Cell PinBoard::onlyCellOf(char sign) const {
    const std::vector<Cell> cells = cellsOf(rows_, sign);
    if (cells.size() != 1) throw DataError(std::string("a board needs exactly one '") + sign + "'");
    return cells.front();
}

// The tip is the cell farthest from the handle: in the row "A#aaa#" the handle is at 0 and the tip
// at 4. Letters that the board does not use are skipped, so a board with only b and d has them at
// the indexes 0 and 1.
void PinBoard::readPin(char letter) {
    const std::vector<Cell> cells = cellsOf(rows_, letter);
    if (cells.empty()) return;
    const Cell handle = onlyCellOf(Handles[PinLetters.find(letter)]);
    if (!std::ranges::all_of(cells, [&](Cell cell) { return cell.x == handle.x; }) &&
        !std::ranges::all_of(cells, [&](Cell cell) { return cell.y == handle.y; }))
        throw DataError(std::string("the pin '") + letter + "' is not in line with its handle");
    pins_.push_back({letter, handle, std::ranges::max(cells, {}, [&](Cell cell) { return distance(cell, handle); })});
}

// Handles count as outside too. So a pin needs a wall between its handle and its own cells, as in
// "A#aaa#".
void PinBoard::checkForLeaks() const {
    for (int y = 0; y < height(); y++)
        for (int x = 0; x < width_; x++)
            if (!isWall({x, y}) && !isOutside({x, y}) && anyNeighbour({x, y}, [&](Cell c) { return isOutside(c); }))
                throw DataError("a board leaks in row " + std::to_string(y + 1));
}

// ---- cells

char PinBoard::at(Cell cell) const {
    // Cells beyond an edge, or behind the end of a short row, read as a space. So callers may ask
    // about any neighbour without testing the range.
    if (cell.y < 0 || cell.y >= height() || cell.x < 0) return ' ';
    const std::string& row = rows_[size_t(cell.y)];
    return size_t(cell.x) < row.size() ? row[size_t(cell.x)] : ' ';
}

bool PinBoard::isOutside(Cell cell) const { return at(cell) == ' ' || isAmong(at(cell), Handles); }
bool PinBoard::isSolid(Cell cell) const { return isWall(cell) || isOutside(cell) || isAmong(at(cell), PinLetters); }

bool PinBoard::holds(Cell cell, Liquid liquid) const {
    return std::ranges::any_of(drops_, [&](const Drop& drop) { return drop.cell == cell && drop.liquid == liquid; });
}

// Steam is not asked about, so a drop can enter its cell. Nor are the figure and the treasure, so
// liquids flow through them.
bool PinBoard::isEmpty(Cell cell) const {
    return !isSolid(cell) && !holds(cell, Liquid::Water) && !holds(cell, Liquid::Fire);
}

// A body at (5, 7) covers the columns 4 to 6 and the rows 5 to 7.
bool PinBoard::fits(Cell body) const {
    for (int y = body.y - BodySize + 1; y <= body.y; y++)
        for (int x = body.x - BodySize / 2; x <= body.x + BodySize / 2; x++)
            if (isSolid({x, y})) return false;
    return true;
}

bool PinBoard::isFireNear(Cell body, int margin) const {
    // The reach counts from the middle of the square, corners included: margin 0 gives 1, which is
    // the body's own cells, and margin 3 gives 4.
    const int reach = BodySize / 2 + margin, middle = body.y - BodySize / 2;
    return std::ranges::any_of(drops_, [&](const Drop& drop) {
        return drop.liquid == Liquid::Fire && std::abs(drop.cell.x - body.x) <= reach &&
               std::abs(drop.cell.y - middle) <= reach;
    });
}

// ---- playing

bool PinBoard::pull(size_t pin) {
    // After the end the exchange is not reached, so the pin is not marked as pulled.
    if (outcome_ != PinOutcome::Playing || std::exchange(pins_.at(pin).pulled, true)) return false;
    for (std::string& row : rows_) std::ranges::replace(row, pins_[pin].letter, '.');
    return true;
}

bool PinBoard::step() {
    bool moved = flow();
    // |= runs every one of these moves, where || would skip the rest after the first success.
    moved |= putOutFire();
    moved |= fall(figure_);
    moved |= fall(treasure_);
    if (outcome_ != PinOutcome::Playing) return moved;

    // The test comes after putOutFire, so a flame that water reaches in this step burns nobody.
    if (isFireNear(figure_, 0))
        outcome_ = PinOutcome::FigureBurnt;
    else if (isFireNear(treasure_, 0))
        outcome_ = PinOutcome::TreasureBurnt;
    if (moved || outcome_ != PinOutcome::Playing) return true;

    // The figure decides only when all else is at rest.
    if (canWalkToTreasure()) {
        // Bodies whose middles are BodySize apart stand side by side. With the treasure at column
        // 8 the figure walks from 2 to 5, and the step after that wins.
        if (std::abs(treasure_.x - figure_.x) <= BodySize)
            outcome_ = PinOutcome::Won;
        else
            figure_.x += treasure_.x > figure_.x ? 1 : -1;
        return true;
    }
    // All is at rest and the way is blocked, so without a pin nothing can change any more.
    // Otherwise the board stays in Playing and waits for the next pull.
    if (std::ranges::all_of(pins_, &Pin::pulled)) outcome_ = PinOutcome::NoPinLeft;
    return false;
}

/// The lowest drops move first, so that those above them can follow in the same step.
bool PinBoard::flow() {
    // Pointers are sorted, so that drops_ itself keeps its order.
    std::vector<Drop*> order;
    for (Drop& drop : drops_)
        if (drop.liquid != Liquid::Steam) order.push_back(&drop);
    std::ranges::sort(order, {}, [](const Drop* drop) { return std::pair(-drop->cell.y, drop->cell.x); });
    bool moved = false;
    for (Drop* drop : order)
        if (const auto next = nextCellOf(drop->cell)) {
            drop->cell = *next;
            moved = true;
        }
    return moved;
}

/// A drop falls, or moves towards the nearest place in its row where it could fall. So every flow comes to an end.
std::optional<Cell> PinBoard::nextCellOf(Cell drop) const {
    if (isEmpty(below(drop))) return below(drop);
    // The search looks past other drops but stops at a solid cell. With a hole 3 cells to the left
    // and another 2 to the right, the drop goes right. At equal distances left wins, because the
    // second side has to be nearer.
    int nearest = width_, way = 0;
    for (const int side : {-1, 1})
        for (int far = 1; far < nearest && !isSolid({drop.x + side * far, drop.y}); far++)
            if (isEmpty({drop.x + side * far, drop.y + 1})) {
                nearest = far;
                way = side;
            }
    // Without a hole way is 0 and next is the drop's own cell, which is not empty, so the drop
    // stays. It also waits while another drop is in its way.
    const Cell next{drop.x + way, drop.y};
    return isEmpty(next) ? std::optional(next) : std::nullopt;
}

// Water is not used up, so one drop can put out fire on several sides.
bool PinBoard::putOutFire() {
    bool any = false;
    for (Drop& drop : drops_)
        if (drop.liquid == Liquid::Fire && anyNeighbour(drop.cell, [&](Cell c) { return holds(c, Liquid::Water); })) {
            drop.liquid = Liquid::Steam;
            any = true;
        }
    return any;
}

bool PinBoard::fall(Cell& body) const {
    if (!fits(below(body))) return false;
    body.y++;
    return true;
}

/// The figure walks on level ground only, and never into fire.
bool PinBoard::canWalkToTreasure() const {
    if (figure_.y != treasure_.y) return false;
    for (int x = std::min(figure_.x, treasure_.x); x <= std::max(figure_.x, treasure_.x); x++) {
        const Cell body{x, figure_.y};
        // A body falls only when all three cells below it are free, so the figure can cross a gap
        // of two cells.
        if (!fits(body) || fits(below(body)) || isFireNear(body, 0)) return false;
    }
    return true;
}

}  // namespace vantorel
