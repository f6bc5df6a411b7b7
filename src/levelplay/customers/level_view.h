// How a level uses the height of its window.
#pragma once
#include "core/vantorel.h"

namespace vantorel {

/// In world units. A phone's window shows a height of 10.8. A taller one lowers the counter, so that the customers and
/// their orders can be larger. Up to TallFrom, everything keeps its size.
struct LevelView {
    static constexpr float TallFrom = 12.5f;

    float height = 10.8f;
    float counterDrop = 0;
    float customers = 1;  // their scale

    bool isTall() const { return height >= TallFrom; }
};

LevelView levelView();  // of the present window

}  // namespace vantorel
