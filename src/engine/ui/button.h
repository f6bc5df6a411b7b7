// Buttons and toggles.
#pragma once
#include <functional>
#include <optional>

#include "engine/base/signal.h"
#include "engine/input/input.h"
#include "engine/scene/action.h"
#include "engine/scene/component.h"
#include "engine/view/draw_tree.h"

namespace engine {

/// Squashes when it is pressed, and stays a little smaller until it is released. An Image on the same object shows its
/// "pressed" and "disabled" states, if it has any.
class Pressable : public Component, public TouchHandler {
    COMPONENT(Pressable, interactable, sound, squashes)

    bool interactable = true;
    std::string sound;     // empty: the sound in ButtonStyle
    bool squashes = true;  // false: it ignores the squash in ButtonStyle

    virtual void tapped() = 0;
    bool isPressed() const { return pressed_; }

    Box touchArea() const override;  // never smaller than a fingertip
    bool canBeTouched() const override { return interactable; }
    void onPress(const Touch&) override;
    void onMove(const Touch&) override;
    void onRelease(const Touch&) override;
    void onCancel() override;
    void onDisable() override { pressed_ = false; }

    void surround(Drawing&) override;
    void draw(Drawing&) override;

private:
    enum class Look { Unknown, Normal, Pressed, Disabled };
    void show(Look);
    void spring(float seconds);
    Vec2 squash(Vec2 pixels) const;
    Look look_ = Look::Unknown;
    bool pressed_ = false;
    bool stated_ = false;  // true when the picture has a state for the current look
    float squeeze_ = 0, speed_ = 0;
    std::optional<double> pressedAt_;  // in real time
};

/// The defaults that all buttons share.
struct ButtonStyle {
    std::string sound;
    /// Returns the scale of a button at a time after its press. Only the drawing scales, not the touch area.
    std::function<Vec2(float seconds)> squash;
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
