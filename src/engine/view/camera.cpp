#include "engine/view/camera.h"

#include "engine/scene/game.h"
#include "engine/view/draw_tree.h"

namespace engine {

DEFINE_COMPONENT(Camera)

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
    return Transform::of(transform.origin, transform.degrees(), Vec2{1, 1} * (camera->height / DesignedView.y));
}

void drawView(Painter& painter) {
    Transform toScreen = Transform::of({}, 0, Vec2{1, 1} / PixelsPerUnit) * inverse(viewTransform());
    Drawing drawing{.painter = painter, .transform = toScreen};
    drawTree(world().scene(), drawing);
    drawTree(world().kept(), drawing);
}

}  // namespace engine
