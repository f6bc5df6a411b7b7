// A group of balances that slides in from the edge of the screen.
#pragma once
#include "core/vantorel.h"
#include "engine/base/math.h"
#include "engine/motion/tween.h"
#include "engine/scene/component.h"

namespace vantorel {

class BalanceDrawer : public Component {
    COMPONENT(BalanceDrawer, away)

    Vec2 away;  // how far it slides out

    /// Each frame: it shows all of its balances, or those that are wanted for a flight, and slides out without any.
    void follow(bool all, bool hidden);
    bool isOpen() const { return open_; }

    void onWake() override;

private:
    Vec2 place_;
    Tween sliding_;
    bool open_ = false;
};

}  // namespace vantorel
