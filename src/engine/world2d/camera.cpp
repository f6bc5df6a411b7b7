/*
 * Picks the camera that rules the view and draws both object trees through it. Enabled cameras
 * wait in a shared list, and without one the view falls back to an unrotated place at the origin.
 */
#include "engine/world2d/camera.h"

#include "engine/drawing.h"
#include "engine/game.h"

namespace engine {

namespace {
struct Cameras {
    std::vector<Ref<Camera>> running;
};

// Subtracting the inverted origin from the inverted unit points leaves only the axes, without the
// offset.
Place inverse(const Place& place) {
    Vec2 origin = place.inverse({0, 0});
    return {place.inverse({1, 0}) - origin, place.inverse({0, 1}) - origin, origin};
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

Place viewPlace() {
    const Camera* camera = mainCamera();
    if (!camera) return Place::of({}, 0, Vec2{1, 1} / PixelsPerUnit);
    Place place = camera->object().world();
    // The object's own scale is ignored. A height of half DesignedView.y gives scale .5, so
    // everything appears twice as large.
    return Place::of(place.origin, place.degrees(), Vec2{1, 1} * (camera->height / DesignedView.y));
}

void drawView(Painter& painter) {
    Place toScreen = Place::of({}, 0, Vec2{1, 1} / PixelsPerUnit) * inverse(viewPlace());
    Drawing drawing{.painter = painter, .place = toScreen};
    drawTree(world().scene(), drawing);
    drawTree(world().kept(), drawing);
}

}  // namespace engine
