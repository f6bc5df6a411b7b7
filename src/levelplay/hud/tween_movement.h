// Moves a coin to its counter by way of a middle point, in real time.
#pragma once
#include <functional>

#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"

namespace vantorel {

class TweenMovement : public Component {
    COMPONENT(TweenMovement, particles)

    INNER_ENUM(MovementType,
               Sequence,  // grows on its way to the middle point, rests there, and goes on
               Path)      // flies through the middle point in one curve

    Ref<Object> particles;  // the trail, which only a Path shows

    /// The points are world positions.
    void InitializeMovements(Vec2 endPos, Vec2 midPos, MovementType, std::function<void()> endCallBack);
};

}  // namespace vantorel
