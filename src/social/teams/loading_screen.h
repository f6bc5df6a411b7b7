// A cover for the map that fades in when it is switched on, and removes itself after a while.
#pragma once
#include "core/vantorel.h"
#include "engine/motion/tween.h"
#include "engine/scene/component.h"

namespace vantorel {

/// Put it on an object with a Group. In other scenes the object switches itself off at once.
class LoadingScreen : public Component {
    COMPONENT(LoadingScreen, timer)

    static constexpr float FullTime = 10;
    float timer = FullTime;  // seconds until it hides

    void onEnable() override;
    void onUpdate(float seconds) override;
    void onDisable() override;

private:
    Tween fading_;
    bool isHiding_ = false;
};

}  // namespace vantorel
