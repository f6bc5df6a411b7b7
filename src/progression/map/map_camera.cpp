/*
 * Moves the camera along x within its bounds, by drag, by coasting and by glides. A press stops
 * the movement, onMove records the finger, and onUpdate turns its movement into a speed and
 * applies it. On release the camera glides to a page, or coasts with friction if there is no page
 * size. All of these move it through PanCamera, which keeps the bounds.
 */
#include "progression/map/map_camera.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/game.h"
#include "engine/scene/world.h"

namespace vantorel {

DEFINE_COMPONENT(MapCamera)

namespace {

// Speeds are in world units per second.
constexpr float Friction = .9f;  // the fraction of the speed that remains after a sixtieth of a second
constexpr float Stops = .6f;     // the speed at which it stops
constexpr float Flick = 7.2f;    // a drag at this speed turns the page, however short it is
constexpr float SnapSeconds = .3f;

}  // namespace

void MapCamera::onWake() { firstWins(instance, *this); }

void MapCamera::SetCameraBounds(float start, float end) {
    startBound = start;
    endBound = end;
    PanCamera(x());
}

void MapCamera::PanCamera(float to) { cam->position.x = std::clamp(to, startBound, endBound); }

Tween MapCamera::FocusCameraToButton(float to, float seconds, std::function<void()> EndCallBack) {
    panVelocity_ = 0;
    gliding_.kill();
    gliding_ = change(*this, x(), std::clamp(to, startBound, endBound), seconds, [this](float at) {
                   PanCamera(at);
               }).realTime();
    if (EndCallBack) gliding_.then(std::move(EndCallBack));
    return gliding_;
}

bool MapCamera::drags(const Touch& touch) const {
    const Vec2 way = touch.position - touch.start;
    return !blocked.held() && endBound > startBound && std::abs(way.x) > std::abs(way.y);
}

void MapCamera::onPress(const Touch& touch) {
    if (blocked.held()) return;
    gliding_.kill();
    panVelocity_ = 0;
    held_ = true;
    finger_ = lastFinger_ = touch.position.x - x();
}

void MapCamera::onMove(const Touch& touch) {
    if (touch.dragging) finger_ = touch.position.x - x();
}

void MapCamera::onRelease(const Touch&) {
    // A press that was blocked did not set held_, so its release does nothing.
    if (!std::exchange(held_, false) || page <= 0) return;
    const float pages = x() / page, speed = panVelocity_;
    // A slow release at 1.4 pages goes back to 1; a flick forwards at 1.1 goes on to 2.
    const float to = std::abs(speed) < Flick ? std::round(pages) : speed > 0 ? std::ceil(pages) : std::floor(pages);
    FocusCameraToButton(to * page, SnapSeconds);
}

void MapCamera::onUpdate(float) {
    const float seconds = gameClock().realDelta;
    if (seconds <= 0) return;
    if (held_) {
        // A finger moving left gives a positive speed, so the map follows it: .1 units in a
        // sixtieth of a second is 6 units per second.
        panVelocity_ = (lastFinger_ - finger_) / seconds;
        lastFinger_ = finger_;
    } else if (std::abs(panVelocity_ *= std::pow(Friction, seconds * 60)) < Stops) {
        // The power makes the slowing independent of the frame rate: .1 s leaves .9^6, about .53,
        // of the speed.
        panVelocity_ = 0;
    }
    if (panVelocity_ != 0) PanCamera(x() + panVelocity_ * seconds);
}

void MapCamera::draw(Drawing& drawing) {
    if (drawing.touches) drawing.addHitArea(*this, touchArea());
}

}  // namespace vantorel
