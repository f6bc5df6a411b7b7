/*
 * Builds one tween sequence for the flight, which ends by running the caller's callback; a Path
 * takes .8 seconds, a Sequence .5 + .2 + .8 = 1.5.
 */
#include "levelplay/hud/tween_movement.h"

#include <utility>

#include "engine/motion/tween.h"

namespace vantorel {

DEFINE_COMPONENT(TweenMovement)

void TweenMovement::InitializeMovements(Vec2 endPos, Vec2 midPos, MovementType type,
                                        std::function<void()> endCallBack) {
    Object& moving = object();
    particles->setActive(type == MovementType::Path);
    Sequence way(moving);
    if (type == MovementType::Path) {
        way.append(moveAlong(moving, {midPos, endPos}, .8f).ease(Ease::OutCubic));
    } else {
        // Starts from nothing, so that the joined scaling makes it grow to 1.1 during the first
        // move.
        moving.scale = {};
        way.append(moveToWorld(moving, midPos, .5f).ease(Ease::OutSine))
            .join(scaleTo(moving, 1.1f, .5f))
            .wait(.2f)
            .append(moveToWorld(moving, endPos, .8f).ease(Ease::InSine));
    }
    way.call(std::move(endCallBack)).realTime();
}

}  // namespace vantorel
