// A group of balances that slides in from the edge of the screen.
#pragma once
#include "core/vantorel.h"
#include "engine/base/math.h"
#include "engine/motion/tween.h"
#include "engine/scene/component.h"

namespace vantorel {

class BalanceDrawer : public Component {
    COMPONENT(BalanceDrawer, away, raise)

    Vec2 away;        // the offset of the closed drawer
    float raise = 0;  // in a row, by so much, it stands above popups that fill a tall window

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
