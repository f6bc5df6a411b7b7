#include "engine/view/camera.h"

#include <algorithm>

#include "engine/scene/game.h"
#include "engine/view/draw_tree.h"

namespace engine {

DEFINE_COMPONENT(Camera)
DEFINE_COMPONENT(FullWindow)

namespace {
struct Cameras {
    std::vector<Ref<Camera>> running;
};

Transform inverse(const Transform& transform) {
    Vec2 origin = transform.inverse({0, 0});
    return {transform.inverse({1, 0}) - origin, transform.inverse({0, 1}) - origin, origin};
}
}  // namespace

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
    transform = Transform::of(transform.origin, transform.degrees(), Vec2{1, 1} * (camera->height / DesignedView.y));
    if (!camera->fitsFreeArea) return transform;
    const View& view = state<View>();
    const Vec2 shortage = DesignedView / view.freeSize();
    const float zoom = std::max({1.f, shortage.x, shortage.y});
    return transform * Transform::of(view.freeCentre() * -zoom, 0, {zoom, zoom});
}

void drawView(Painter& painter) {
    Transform toScreen = Transform::of({}, 0, Vec2{1, 1} / PixelsPerUnit) * inverse(viewTransform());
    Drawing drawing{.painter = painter, .transform = toScreen};
    drawTree(world().scene(), drawing);
    drawTree(world().kept(), drawing);
}

}  // namespace engine
