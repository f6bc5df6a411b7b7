// Buttons and toggles.
#pragma once
#include "engine/base/signal.h"
#include "engine/input/input.h"
#include "engine/scene/action.h"
#include "engine/scene/component.h"
#include "engine/view/draw_tree.h"

namespace engine {

/// Shrinks a little while pressed. An Image on the same object shows its "pressed" and "disabled" states, if it has
/// any.
class Pressable : public Component, public TouchHandler {
    COMPONENT(Pressable, interactable, sound)

    bool interactable = true;
    std::string sound;  // empty: the sound in ButtonStyle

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
    bool stated_ = false;  // true when the picture has a state for the current look
    float squeeze_ = 0, speed_ = 0;
};

/// The defaults that all buttons share.
struct ButtonStyle {
    std::string sound;
};

class Button : public Pressable {
    COMPONENT_FROM(Button, Pressable, click)

    Action click;
    void tapped() override;
};

/// A switch that each tap turns on or off.
class Toggle : public Pressable {
    COMPONENT_FROM(Toggle, Pressable, on, mark, offMark, group, changed)

    bool on = false;            // the initial state; change it with set()
    Ref<Object> mark, offMark;  // `mark` is shown while it is on, `offMark` while it is off
    Ref<Object> group;          // among the toggles under this object that name it, exactly one is on
    Action changed;
    Signal<bool> switched;

    ACTIONS(set)
    void set(bool on);  // notifies the listeners if the state changes
    void tapped() override { set(!on || group); }
    void onEnable() override { showMarks(); }

private:
    void showMarks();
};

}  // namespace engine
