// Things that are pressed: buttons, and switches that stay on or off.
#pragma once
#include "engine/base/signal.h"
#include "engine/input/input.h"
#include "engine/scene/action.h"
#include "engine/scene/component.h"
#include "engine/view/draw_tree.h"

namespace engine {

/// Gives way under the finger. An Image on the same object shows its "pressed" and "disabled" states where it has them.
class Pressable : public Component, public TouchHandler {
    COMPONENT(Pressable, interactable, sound)

    bool interactable = true;
    std::string sound;  // none: the one of all buttons

    virtual void tapped() = 0;
    bool isPressed() const { return pressed_; }

    Box touchArea() const override;  // never smaller than a fingertip
    bool canBeTouched() const override { return interactable; }
    void onPress(const Touch&) override { pressed_ = interactable; }
    void onMove(const Touch&) override;
    void onRelease(const Touch&) override;
    void onCancel() override { pressed_ = false; }
    void onDisable() override { pressed_ = false; }

    void surround(Drawing&) override;
    void draw(Drawing&) override;

private:
    enum class Look { Unknown, Normal, Pressed, Disabled };
    void show(Look);
    void spring(float seconds);
    Look look_ = Look::Unknown;
    bool pressed_ = false;
    bool stated_ = false;  // the picture itself shows how it looks now
    float squeeze_ = 0, speed_ = 0;
};

/// What all buttons of the run have in common.
struct ButtonStyle {
    std::string sound;
};

class Button : public Pressable {
    COMPONENT_FROM(Button, Pressable, click)

    Action click;
    void tapped() override;
};

/// On or off.
class Toggle : public Pressable {
    COMPONENT_FROM(Toggle, Pressable, on, mark, offMark, group, changed)

    bool on = false;            // at first; later use set()
    Ref<Object> mark, offMark;  // shown while it is on, or off
    Ref<Object> group;          // of all toggles below it that name it, exactly one is on
    Action changed;
    Signal<bool> switched;

    ACTIONS(set)
    void set(bool on);  // tells the listeners when that is new
    void tapped() override { set(!on || group); }
    void onEnable() override { showMarks(); }

private:
    void showMarks();
};

}  // namespace engine
