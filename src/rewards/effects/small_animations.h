// Small animations that a scene file puts on an object.
#pragma once
#include <string>

#include "core/vantorel.h"
#include "engine/motion/animator.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"

namespace vantorel {

/// Fills its object with copies of a tile, and lets them drift by so many tiles in each real second.
class RawImageAnimation : public Component {
    COMPONENT(RawImageAnimation, imag, moveSpeedForAxis)

    Ref<Object> imag;  // an inactive tile
    Vec2 moveSpeedForAxis{1, 1};

    void onStart() override;
    void onUpdate(float) override;

private:
    Ref<Object> tiles_;
    Vec2 temp;  // how far the tiles have moved
};

/// Turns a flat object about its upright axis, like a coin on its edge. It stops with game time.
class Rotate : public Component {
    COMPONENT(Rotate, angle)

    float angle = 0;  // degrees

    void onUpdate(float seconds) override;
};

/// Lets a character clap twice and rest, again and again.
class SpineAnimationHelper : public Component {
    COMPONENT(SpineAnimationHelper, CharacterSpine, clapAnimation, IdleHappy, haveAudio)
    ACTIONS(StartAnimation)

    Ref<Animator> CharacterSpine;
    std::string clapAnimation = "Clap", IdleHappy = "Idle";  // clips
    bool haveAudio = true;

    void StartAnimation();  // starts over if it is running
    void onDisable() override;

private:
    Routine clap();
    Routine clapping_;
};

}  // namespace vantorel
