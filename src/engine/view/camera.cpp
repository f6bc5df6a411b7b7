/*
 * Converts between the window, measured in reference pixels from its centre, and the world.
 * Enabled cameras stand in a shared list; viewTransform takes the first live one and fits the
 * designed view into the usable area, and drawView inverts the result before it draws the scene
 * and then the kept objects. Components that fill the window use the same areas.
 */
#include "engine/view/camera.h"

#include <algorithm>

#include "engine/scene/game.h"
#include "engine/view/draw_tree.h"
#include "engine/view/has_canvas.h"

namespace engine {

DEFINE_COMPONENT(Camera)
DEFINE_COMPONENT(IgnoresBanner)
DEFINE_COMPONENT(FullWindow)

namespace {
struct Cameras {
    std::vector<Ref<Camera>> running;
};

// Maps the origin and two unit points back, then subtracts the origin to recover the axes.
Transform inverse(const Transform& transform) {
    Vec2 origin = transform.inverse({0, 0});
    return {transform.inverse({1, 0}) - origin, transform.inverse({0, 1}) - origin, origin};
}

const Object* outermostCanvas(const Object& object) {
    const Object* found = nullptr;
    for (const Object* above = &object; above; above = above->parent())
        if (hasCanvas(*above)) found = above;
    return found;
}
}  // namespace

Box View::usable(bool avoidsBanner) const {
    return {{safe.min.x, avoidsBanner ? free.min.y : 0}, {safe.max.x, avoidsBanner ? free.max.y : 1}};
}

Box View::usableFor(const Object& object) const {
    const Object* canvas = outermostCanvas(object);
    if (canvas && canvas->get<FullWindow>()) return {{0, 0}, {1, 1}};
    return usable(!canvas || !canvas->get<IgnoresBanner>());
}

void FullWindow::onLateUpdate(float) {
    if (outermostCanvas(object()) == &object()) return;  // it fits itself
    const Box canvas = state<View>().usableFor(object());
    // Anchors are fractions of the canvas, so they pass 0 and 1 where it is smaller than the
    // window: a canvas from .1 to .9 gives -.125 and 1.125.
    object().anchorMin = -canvas.min / canvas.size();
    object().anchorMax = (Vec2{1, 1} - canvas.min) / canvas.size();
    object().position = object().size = {};
}

void Camera::onEnable() { state<Cameras>().running.push_back(this); }
void Camera::onDisable() {
    std::erase_if(state<Cameras>().running, [&](const auto& camera) { return !camera || camera == this; });
}

Camera* mainCamera() {
    for (const auto& camera : state<Cameras>().running)
        if (camera) return camera.get();
    return nullptr;
}

Transform viewTransform() {
    const Camera* camera = mainCamera();
    if (!camera) return Transform::of({}, 0, Vec2{1, 1} / PixelsPerUnit);
    Transform transform = camera->object().world();
    // Keeps position and rotation, but replaces the object's scale with world units per reference
    // pixel.
    transform = Transform::of(transform.origin, transform.degrees(), Vec2{1, 1} * (camera->height / DesignedView.y));
    const View& view = state<View>();
    const Box area = view.usable(camera->fitsFreeArea);
    const Vec2 room = view.size * area.size(), shortage = DesignedView / room;
    // Stays at 1 when there is room enough; an area with 80% of the designed width gives 1.25.
    const float zoom = std::max({1.f, shortage.x, shortage.y});
    // With verticalAlign 0, the view's centre rises by half the spare height, which leaves the
    // designed view at the bottom.
    const Vec2 lift{0, (room.y * zoom - DesignedView.y) * (camera->verticalAlign - .5f)};
    return transform * Transform::of(view.centreOf(area) * -zoom - lift, 0, {zoom, zoom});
}

void drawView(Painter& painter) {
    Transform toScreen = Transform::of({}, 0, Vec2{1, 1} / PixelsPerUnit) * inverse(viewTransform());
    Drawing drawing{.painter = painter, .transform = toScreen};
    drawTree(world().scene(), drawing);
    drawTree(world().kept(), drawing);
}

}  // namespace engine
