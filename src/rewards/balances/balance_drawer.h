// A group of balances that slides in from the edge of the screen.
#pragma once
#include "core/vantorel.h"
#include "engine/base/math.h"
#include "engine/motion/tween.h"
#include "engine/scene/component.h"

namespace vantorel {

class BalanceDrawer : public Component {
    COMPONENT(BalanceDrawer, away)

    Vec2 away;  // the offset of the closed drawer

    /// Call this every frame. The drawer shows all its balances or only those that a flight needs, and closes if none.
    void follow(bool all, bool hidden);
    bool isOpen() const { return open_; }

    void onWake() override;

private:
    Vec2 restPosition_;
    Tween sliding_;
    bool open_ = false;
};

}  // namespace vantorel
