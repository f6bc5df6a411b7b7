// Draws a PinBoard, and lets its objects glide from cell to cell.
#pragma once
#include <functional>
#include <vector>

#include "engagement/minigames/pin_board.h"
#include "engine/scene/object.h"

namespace vantorel {

/// Its object is a canvas whose origin is the middle of the board's lower edge. Each pattern is an inactive object that
/// is copied beside itself, so the template decides what is drawn over what.
class PinBoardView : public Component {
    COMPONENT(PinBoardView, ground, chamber, wallOutline, wall, snow, pin, waterOutline, water, fireOutline, fire,
              steam, figure, treasure)

    static constexpr float CellSize = 56;  // in reference pixels

    Ref<Object> ground;  // as wide as the board and the snow beside it
    Ref<Object> chamber, wallOutline, wall, snow, pin, waterOutline, water, fireOutline, fire, steam;  // the patterns
    Ref<Object> figure, treasure;

    /// Builds the objects. The board must outlive this component's updates.
    void show(const PinBoard&, const std::function<void(size_t pin)>& onPinTapped);
    void slideOut(size_t pin);
    /// Call it after each step of the board. Returns true when a flame has turned into steam.
    bool refresh();

    void onUpdate(float seconds) override;

private:
    struct DropView {
        Ref<Object> outline, fill, crest;  // the crest shows while nothing lies on the drop
        bool isLoose = false;              // it lies on others with room beside it, and is drawn as a low wave
        float flatness = 0;                // follows isLoose
        int depth = 0;                     // the drops above it
        float shade = 0;                   // follows the depth: 0 at the surface, 1 at the darkest
    };

    Vec2 positionOf(PinBoard::Cell) const;
    Object& place(const Object& pattern, PinBoard::Cell, const std::string& id = {}) const;
    Object& addPin(const PinBoard::Pin&) const;
    void evaporate(DropView&) const;

    const PinBoard* board_ = nullptr;
    std::vector<Ref<Object>> pins_;
    std::vector<DropView> drops_;
    float time_ = 0;
};

}  // namespace vantorel
