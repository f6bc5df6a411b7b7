/*
 * Converts the marked ends into the canvas's space and shifts the object sideways for the first
 * one that lies outside.
 */
#include "ui/effects/screen_in_side_setter.h"

#include <algorithm>

#include "engine/view/canvas.h"

namespace vantorel {

DEFINE_COMPONENT(ScreenInSideSetter)

namespace {
constexpr float Margin = 30;
}

void ScreenInSideSetter::CheckForNewPoss() {
    auto* canvas = object().getInParents<Canvas>();
    if (!canvas) return;
    Object& screen = canvas->object();
    const float left = screen.box().min.x, right = screen.box().max.x;  // a canvas fills the safe area
    for (const auto& end : BoundCheckers) {
        if (!end) continue;
        float x = screen.world().inverse(end->worldPosition()).x;
        if (x >= left && x <= right) continue;
        // With the left edge at 0 and an end at -20, the clamp gives 30, so the object moves right
        // by 50.
        object().position.x += std::clamp(x, left + Margin, right - Margin) - x;
        return;
    }
}

}  // namespace vantorel
