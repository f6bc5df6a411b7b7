#include "ui/effects/screen_in_side_setter.h"

#include <algorithm>

#include "engine/scene/game.h"
#include "engine/view/camera.h"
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
    const Box& safe = state<View>().safe;
    float left = screen.box().at(safe.min).x, right = screen.box().at(safe.max).x;
    for (const auto& end : BoundCheckers) {
        if (!end) continue;
        float x = screen.world().inverse(end->worldPosition()).x;
        if (x >= left && x <= right) continue;
        object().position.x += std::clamp(x, left + Margin, right - Margin) - x;
        return;
    }
}

}  // namespace vantorel
