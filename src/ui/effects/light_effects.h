// Endless effects of light and colour: a moving shine, a colour cycle and a flicker.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/motion/tween.h"
#include "engine/sprites/sprite.h"
#include "engine/ui/image.h"

namespace vantorel {

/// Sweeps a shine from its position to x = 200, every 3 seconds. Put the shine below a Clip.
class ShineEffectScript : public Component {
    COMPONENT(ShineEffectScript, AnimateShineObject, startDelay)
    ACTIONS(DoShineMove)

    Ref<Image> AnimateShineObject;
    float startDelay = 0;  // seconds

    void DoShineMove();
    void onEnable() override;

private:
    Tween sweeping_;
};

/// Blends an image through a list of colours, also while the game is paused.
class ColorAnimation : public Component {
    COMPONENT(ColorAnimation, colorsToAnimate, colorLerpTime, image)
    ACTIONS(StartAnim)

    std::vector<Colour> colorsToAnimate;
    /// The share of the remaining difference that it closes in a second. For StartAnim, the seconds for each colour.
    float colorLerpTime = .1f;
    Ref<Image> image;

    void StartAnim();  // cycles with tweens of a fixed length
    void onUpdate(float) override;

private:
    void nextColour() { current_ = (current_ + 1) % colorsToAnimate.size(); }
    size_t current_ = 0;
    float progress_ = 0;
    Tween blending_;
};

/// Lets a light flicker.
class DoTweenAnimation : public Component {
    COMPONENT(DoTweenAnimation, Light)

    Ref<Sprite> Light;

    void onStart() override;
};

}  // namespace vantorel
