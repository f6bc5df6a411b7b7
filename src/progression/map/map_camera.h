// Scrolls the camera along a map that is wider than the screen.
#pragma once
#include <functional>

#include "core/vantorel.h"
#include "engine/base/holds.h"
#include "engine/input/input.h"
#include "engine/motion/tween.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"
#include "engine/view/draw_tree.h"

namespace vantorel {

/// Goes on the map's root object, so that a drag over a button scrolls instead of pressing it. Lengths are in world
/// units.
class MapCamera : public Component, public TouchHandler {
    COMPONENT(MapCamera, cam, startBound, endBound, page)

    static inline Ref<MapCamera> instance;

    Ref<Object> cam;
    float startBound = 0, endBound = 0;  // the range of the camera's x
    float page = 0;                      // after a drag the camera snaps to a multiple of this; 0 turns snapping off
    Holds blocked;                       // blocks dragging while it is held

    void SetCameraBounds(float start, float end);
    void PanCamera(float x);  // clamps x to the bounds
    Tween FocusCameraToButton(float x, float seconds, std::function<void()> EndCallBack = {});
    bool isMoving() const { return held_ || gliding_.running() || panVelocity_ != 0; }

    Box touchArea() const override { return {{-Everywhere, -Everywhere}, {Everywhere, Everywhere}}; }
    bool drags(const Touch&) const override;
    bool scrolls() const override { return true; }
    void onPress(const Touch&) override;
    void onMove(const Touch&) override;
    void onRelease(const Touch&) override;
    void onCancel() override { held_ = false; }

    void onWake() override;
    void onUpdate(float) override;
    void draw(Drawing&) override;

private:
    static constexpr float Everywhere = 1e5f;
    float x() const { return cam->position.x; }
    bool held_ = false;
    float finger_ = 0, lastFinger_ = 0;  // relative to the camera
    float panVelocity_ = 0;              // in world units per second
    Tween gliding_;
};

}  // namespace vantorel
