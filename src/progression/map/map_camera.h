// Moves the view along a map that is wider than the screen.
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

/// On the map's own object, so that a drag over its buttons moves the map and presses none. Lengths are world units.
class MapCamera : public Component, public TouchHandler {
    COMPONENT(MapCamera, cam, startBound, endBound, page)

    static inline Ref<MapCamera> instance;

    Ref<Object> cam;
    float startBound = 0, endBound = 0;  // how far it goes
    float page = 0;                      // let go, it comes to rest at a multiple of this; 0: anywhere
    Holds blocked;                       // while held, fingers don't move it

    void SetCameraBounds(float start, float end);
    void PanCamera(float x);  // there, or to the nearest bound
    Tween FocusCameraToButton(float x, float seconds, std::function<void()> EndCallBack = {});
    bool isMoving() const { return held_ || gliding_.running() || panVelocity_ != 0; }

    Box touchArea() const override { return {{-Everywhere, -Everywhere}, {Everywhere, Everywhere}}; }
    bool drags(const Touch&) const override;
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
    float finger_ = 0, lastFinger_ = 0;  // from the camera
    float panVelocity_ = 0;              // a frame
    Tween gliding_;
};

}  // namespace vantorel
