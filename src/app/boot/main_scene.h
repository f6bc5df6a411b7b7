// The title: one button that leads into the game.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/ui/image.h"

namespace vantorel {

class MainScene : public Component {
    COMPONENT(MainScene, startButton)
    ACTIONS(PlayButtonClicked)

    static inline Ref<MainScene> instance;

    Ref<Object> startButton;

    /// New players go straight into the first level, all others to the map.
    void PlayButtonClicked();
    void InitialAnimation();  // the button pops in

    void onWake() override { instance = this; }
    void onEnable() override { InitialAnimation(); }

private:
    void PlayGame();
    bool isClick = false;  // once is enough
};

/// Makes the button that leads on swell, glow and shine.
class MainSceneButtonGlowAndAnim : public Component {
    COMPONENT(MainSceneButtonGlowAndAnim, AnimateObject, AnimateGlowObject, AnimateShineObject)
    ACTIONS(StartAnimation)

    Ref<Object> AnimateObject;
    Ref<Image> AnimateGlowObject;
    Ref<Object> AnimateShineObject;
    void StartAnimation();
};

}  // namespace vantorel
