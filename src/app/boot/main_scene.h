// The title screen and its play button.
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
    void InitialAnimation();  // pops the button in

    void onWake() override { instance = this; }
    void onEnable() override { InitialAnimation(); }

private:
    void PlayGame();
    bool isClick = false;  // makes the button ignore a second tap
};

/// Makes the play button pulse, glow and shine.
class MainSceneButtonGlowAndAnim : public Component {
    COMPONENT(MainSceneButtonGlowAndAnim, AnimateObject, AnimateGlowObject, AnimateShineObject)
    ACTIONS(StartAnimation)

    Ref<Object> AnimateObject;
    Ref<Image> AnimateGlowObject;
    Ref<Object> AnimateShineObject;
    void StartAnimation();
};

}  // namespace vantorel
