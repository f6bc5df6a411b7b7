// Slides a panel out of the way and back.
#pragma once
#include "core/vantorel.h"
#include "engine/motion/tween.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"

namespace vantorel {

/// Slides its object to a position beyond the screen's edge. It ignores requests while it moves.
class TabTBLRHideShowAnimation : public Component {
    COMPONENT(TabTBLRHideShowAnimation, direction, targetDistance)
    ACTIONS(SetTargetPos, HideTab, ShowTab, ResetDefault)
    INNER_ENUM(Direction, Up, Down, Left, Right)

    Direction direction = Direction::Up;
    float targetDistance = 0;  // Object::position while it is hidden, along the direction

    void SetTargetPos(Direction, float distance);
    void HideTab() { slide(targetDistance, true); }
    void ShowTab();
    void ResetDefault();
    bool isHidden() const { return hidden_; }

    void onWake() override { defaultPos_ = object().position; }

private:
    bool upright() const { return direction == Direction::Up || direction == Direction::Down; }
    void slide(float to, bool hide);
    Vec2 defaultPos_;
    bool hidden_ = false;
    Tween moving_;
};

}  // namespace vantorel
