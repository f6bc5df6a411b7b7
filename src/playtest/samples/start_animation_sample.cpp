// A sample entry of the map's start animations: the guide looks in from the edge of the screen.
#include <utility>

#include "engine/loading/scenes.h"
#include "engine/motion/tween.h"
#include "engine/scene/world.h"
#include "ui/arrival/level_scene_start_animations.h"
#include "ui/loading/scene_loader.h"

namespace vantorel {

// Always wants to play. The base class gets the callback first, and OnAnimationOver() comes at the
// very end of the routine.
class StartAnimationSample : public BaseLevelSceneStartAnimation {
    COMPONENT_FROM(StartAnimationSample, BaseLevelSceneStartAnimation)

    bool CheckForAnimationPlay() const override { return true; }
    void OnPlayAnimation(std::function<void()> over) override {
        BaseLevelSceneStartAnimation::OnPlayAnimation(std::move(over));
        greet();
    }

private:
    Routine greet() {
        // Behind the loading screen nobody would see the guide.
        co_await until([] { return !Sceneloader::isScreenShown(); });
        Object& guide = create("ui/guide", object());
        // One height below zero hides the guide: at a height of 200 it rises from -200 to 100,
        // waits 1.5 seconds and sinks back.
        const float below = -guide.size.y;
        guide.position.y = below;
        co_await moveToY(guide, guide.size.y / 2, .4f).ease(Ease::OutBack).realTime();
        co_await moveToY(guide, below, .3f).ease(Ease::InBack).delay(1.5f).realTime();
        destroy(guide);
        OnAnimationOver();
    }
};

DEFINE_COMPONENT(StartAnimationSample)

}  // namespace vantorel
