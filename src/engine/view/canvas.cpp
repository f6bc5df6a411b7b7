/*
 * Fits root canvases to the camera's view and applies effects to whole subtrees. An enabled canvas
 * joins the shared Layouts list and is fitted at once, then again in each layout step; resizeView
 * stores a new size and runs that step. During drawing, the surround methods change the context
 * before the object and its children draw.
 */
#include "engine/view/canvas.h"

#include <algorithm>
#include <utility>

#include "engine/scene/game.h"
#include "engine/view/camera.h"
#include "engine/view/has_canvas.h"
#include "engine/view/layout.h"

namespace engine {

DEFINE_COMPONENT(Canvas)
DEFINE_COMPONENT(Group)
DEFINE_COMPONENT(Clip)
DEFINE_COMPONENT(SafeArea)

void Canvas::onEnable() {
    state<Layouts>().canvases.push_back(this);
    fit();
}
void Canvas::onDisable() {
    std::erase_if(state<Layouts>().canvases, [&](const auto& canvas) { return canvas == this; });
}

void Canvas::surround(Drawing& drawing) {
    // Marks the subtree as measured in reference pixels, which also makes its components' orders
    // relative to this canvas.
    drawing.pixels = 1;
    drawing.sort({layer.index(), order});
}

void Canvas::fit() {
    Object& frame = object();
    if (inWorld || (frame.parent() && frame.parent()->getInParents<Canvas>())) return;
    Transform view = viewTransform();
    Transform around = frame.parent() ? frame.parent()->world() : Transform{};
    const View& window = state<View>();
    const Box area = window.usableFor(frame);
    Vec2 seen = window.size * area.size(), fit = seen / reference;
    // For 2000x1000 seen and a reference of 1000x1000, the smaller ratio 1 gives a canvas of
    // 2000x1000; match 0 takes the width's ratio 2 and gives 1000x500.
    float unit = match ? std::pow(fit.x, 1 - *match) * std::pow(fit.y, *match) : std::min(fit.x, fit.y);
    frame.size = seen / unit;
    frame.pivot = frame.anchorMin = frame.anchorMax = {.5f, .5f};
    // Subtracting the parent's rotation here and dividing by its scale below cancel both out.
    frame.rotation = view.degrees() - around.degrees();
    frame.scale = Vec2{1, 1} * (unit * view.right.length() / around.right.length());
    frame.setWorldPosition(view(window.centreOf(area)));
}

bool resizeView(Vec2 size) {
    if (std::exchange(state<View>().size, size) == size) return false;
    state<Layouts>().step();
    return true;
}

float pixelsPerUnit(const Object& object) {
    for (const Object* above = &object; above; above = above->parent())
        if (hasCanvas(*above)) return 1;
    return PixelsPerUnit;
}

void Group::surround(Drawing& drawing) {
    drawing.tint.a *= alpha;
    drawing.touchable &= touchable;
}

void Clip::surround(Drawing& drawing) { drawing.painter.beginClip(drawing.transform, drawing.area); }
void Clip::drawn(Drawing& drawing) { drawing.painter.endClip(); }

void SafeArea::onEnable() { onLateUpdate(0); }
void SafeArea::onLateUpdate(float) {
    // The canvas avoids the notches at the sides by itself.
    const View& view = state<View>();
    const Box canvas = view.usableFor(object());
    // A canvas that already starts above the notch gives a negative fraction, which becomes 0.
    object().anchorMin = {0, std::max(0.f, (view.safe.min.y - canvas.min.y) / canvas.size().y)};
    object().anchorMax = {1, std::min(1.f, (view.safe.max.y - canvas.min.y) / canvas.size().y)};
    object().position = object().size = {};
}

}  // namespace engine
