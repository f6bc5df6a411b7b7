/*
 * Draws a board with copies of pattern objects and smooths its jumps from cell to cell. show
 * builds the copies, and pins_ and drops_ use the same indexes as the board's own lists. After a
 * step, refresh derives the look of the drops from their neighbours. onUpdate then draws
 * positions, shapes and shades towards that state, frame by frame. It reads the cells straight
 * from the board, so objects start to glide even before refresh is called.
 */
#include "engagement/minigames/pin_board_view.h"

#include <cmath>

#include "engine/motion/tween.h"
#include "engine/scene/world.h"
#include "engine/ui/button.h"
#include "engine/ui/image.h"

namespace vantorel {

DEFINE_COMPONENT(PinBoardView)

namespace {

using Cell = PinBoard::Cell;
using enum PinBoard::Liquid;

constexpr float HandleOverhang = 96, TipOverhang = 54;  // how far a pin's picture reaches beyond its two end cells
constexpr float SlideSeconds = .45f, SteamSeconds = .9f;
constexpr float LooseWidening = .6f, LooseSinking = .36f;  // in a drop's own size
// At 20, an object covers about 86 per cent of its way in a tenth of a second, as 1 - exp(-2) is
// .86.
constexpr float GlideRate = 20;                            // the higher, the sooner an object arrives at its cell
constexpr int DarkestDepth = 4;                            // in drops
constexpr Colour DeepWater{.26f, .6f, .87f},
    DeepFire{.77f, .22f, .92f};  // what the depth leaves of a drop's own colour
constexpr float SnowBesideBoard = 100;

}  // namespace

// Gives the middle of a cell, with y pointing up. On a board 11 wide and 10 high, the cell (0, 9)
// is at -5 * 56 = -280 and .5 * 56 = 28.
Vec2 PinBoardView::positionOf(Cell cell) const {
    return Vec2{float(cell.x) - float(board_->width() - 1) / 2, float(board_->height() - cell.y) - .5f} * CellSize;
}

Object& PinBoardView::place(const Object& pattern, Cell cell, const std::string& id) const {
    Object& placed = copy(pattern, *pattern.parent(), id);
    placed.position = positionOf(cell);
    placed.setActive(true);
    return placed;
}

void PinBoardView::show(const PinBoard& board, const std::function<void(size_t)>& onPinTapped) {
    board_ = &board;
    for (int y = 0; y < board.height(); y++)
        for (int x = 0; x < board.width(); x++) {
            if (board.isOutside({x, y})) continue;
            // The cells of a pin get a chamber too, which is there to be seen once the pin is
            // gone.
            Object& cell = place(board.isWall({x, y}) ? *wallOutline : *chamber, {x, y});
            if (!board.isWall({x, y})) {
                cell.need("BelowWall").setActive(board.isWall({x, y - 1}));
                cell.need("BesideWall").setActive(board.isWall({x - 1, y}));
                continue;
            }
            Object& stone = place(*wall, {x, y});
            // The look is computed from the cell, so a board looks the same each time: (2, 3)
            // gives 14 + 33 + 6 = 53, which is child 1 of 4.
            stone.child((x * 7 + y * 11 + x * y) % stone.childCount()).setActive(true);  // one of several looks
            if (y == 0 || board.isOutside({x, y - 1})) place(*snow, {x, y});
        }
    ground->size.x = float(board.width()) * CellSize + 2 * SnowBesideBoard;
    for (size_t i = 0; i < board.pins().size(); i++) {
        Object& added = addPin(board.pins()[i]);
        // The index is the one that PinBoard::pull and slideOut expect.
        added.need<Button>().click.set([onPinTapped, i] { onPinTapped(i); });
        pins_.emplace_back(&added);
    }
    for (const PinBoard::Drop& drop : board.drops()) {
        Object& outline = place(drop.liquid == Water ? *waterOutline : *fireOutline, drop.cell);
        Object& fill = place(drop.liquid == Water ? *water : *fire, drop.cell);
        drops_.push_back({&outline, &fill, &fill.need("Crest")});
    }
    // Set at once, or the two would glide in from their places in the template.
    figure->position = positionOf(board.figure());
    treasure->position = positionOf(board.treasure());
    refresh();
}

/// The pattern points to the right, and its pivot is at the handle's end.
Object& PinBoardView::addPin(const PinBoard::Pin& source) const {
    Object& added = place(*pin, source.handle, std::string("Pin-") + source.letter);
    // Handle and tip are read from different signs, so they are different cells and the length is
    // not zero.
    const Vec2 span = positionOf(source.tip) - added.position, direction = span / span.length();
    added.position -= direction * HandleOverhang;
    // With the handle at column 0 and the tip at column 4 this is 96 + 224 + 54 = 374.
    added.size.x = HandleOverhang + span.length() + TipOverhang;
    // A pin lies along a row or a column, so the turn is 0, 90 or -90 degrees. Left and right both
    // give 0, which is why the left one is mirrored.
    added.rotation = 90 * direction.y;
    if (direction.x < 0) added.scale.x = -1;  // mirrored, so that the light still comes from above
    return added;
}

void PinBoardView::slideOut(size_t index) {
    Object& pulled = *pins_.at(index);
    pulled.need<Button>().setEnabled(false);
    moveTo(pulled, pulled.position - pulled.local().right * pulled.size.x, SlideSeconds).ease(Ease::InQuad);
    // The object is only hidden, so the indexes in pins_ still hold.
    fadeTo(pulled.need<Image>(), 0, SlideSeconds).ease(Ease::InQuart).then([&pulled] { pulled.setActive(false); });
}

bool PinBoardView::refresh() {
    bool steams = false;
    for (size_t i = 0; i < drops_.size(); i++) {
        const auto& [cell, liquid] = board_->drops()[i];
        if (liquid != Steam) {
            // Only the same liquid counts, so water below fire still shows its crest.
            drops_[i].crest->setActive(!board_->holds({cell.x, cell.y - 1}, liquid));
            // The drops 1, 6, 11 and so on get the detail, but only while they are below the
            // surface.
            drops_[i].fill->need("Detail").setActive(i % 5 == 1 && !drops_[i].crest->active());
            drops_[i].isLoose = drops_[i].crest->active() && board_->holds({cell.x, cell.y + 1}, liquid) &&
                                (board_->isEmpty({cell.x - 1, cell.y}) || board_->isEmpty({cell.x + 1, cell.y}));
            // The count ends at DarkestDepth, which keeps the shade in onUpdate at 1 or less.
            int& depth = drops_[i].depth = 0;
            while (depth < DarkestDepth && board_->holds({cell.x, cell.y - depth - 1}, liquid)) depth++;
        } else if (drops_[i].fill->active()) {
            // This hides the fill, so the branch runs once for each flame and the result reports
            // only new steam.
            evaporate(drops_[i]);
            steams = true;
        }
    }
    return steams;
}

void PinBoardView::evaporate(DropView& drop) const {
    drop.outline->setActive(false);
    drop.fill->setActive(false);
    Object& puff = place(*steam, {});
    // The flame may still be between two cells, so the puff starts where the flame is drawn.
    puff.position = drop.fill->position;
    moveToY(puff, puff.position.y + 2 * CellSize, SteamSeconds);
    scaleTo(puff, 1.6f, SteamSeconds);
    fadeTo(puff.need<Image>(), 0, SteamSeconds).ease(Ease::InQuad).then([&puff] { destroy(puff); });
}

void PinBoardView::onUpdate(float seconds) {
    if (!board_) return;
    time_ += seconds;
    // The exponential makes the glide independent of the frame rate: one frame of 1/30 s covers
    // about 49 per cent of the way, and so do two of 1/60 s with 28 per cent each of what is left.
    const float share = 1 - std::exp(-GlideRate * seconds);
    const auto glide = [&](Object& moved, Cell cell) {
        moved.position = lerp(moved.position, positionOf(cell), share);
    };
    glide(*figure, board_->figure());
    glide(*treasure, board_->treasure());
    for (size_t i = 0; i < drops_.size(); i++) {
        const auto& [cell, liquid] = board_->drops()[i];
        DropView& drop = drops_[i];
        glide(*drop.fill, cell);
        drop.outline->position = drop.fill->position;
        // A wave runs along the water, and each flame flickers by itself.
        const float swell = 1.05f + .05f * std::sin(time_ * 3 + float(cell.x));
        // Half the share makes shape and shade change more slowly than the position.
        drop.flatness = lerp(drop.flatness, drop.isLoose ? 1.f : 0.f, share / 2);
        drop.fill->scale = drop.outline->scale = {1 + LooseWidening * drop.flatness, swell};
        drop.fill->pivot.y = drop.outline->pivot.y = .5f + LooseSinking * drop.flatness;
        drop.shade = lerp(drop.shade, float(drop.depth) / DarkestDepth, share / 2);
        drop.fill->need<Image>().colour = lerp(Colour{}, liquid == Water ? DeepWater : DeepFire, drop.shade);
        if (liquid == Fire) drop.crest->scale.y = .9f + .22f * std::sin(time_ * 9 + float(i) * 2.4f);
    }
}

}  // namespace vantorel
