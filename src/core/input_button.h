// Tap handling for the objects in a kitchen.
#pragma once
#include <functional>

#include "core/vantorel.h"
#include "engine/sprites/touch_area.h"

namespace vantorel {

/// The base class of the tap handlers of stations and dishes.
class InputButton : public TouchArea {
    COMPONENT_FROM(InputButton, TouchArea)

    bool isInteractable = false;  // the level sets it when play starts
    bool isItemClicked = false;   // tutorials clear it and wait for the next tap
    std::function<void()> itemDoubleClickedAction;

    void SetIntrectable(bool state) { isInteractable = state; }
    void SetIsItemClicked(bool value) { isItemClicked = value; }
    bool GetIsItemClicked() const { return isItemClicked; }
    void ItemClickedOnce() { isItemClicked = true; }

    /// The action runs once, after the next multi-tap that throws the item away.
    void SetMultipleClickAction(std::function<void()> action) { itemDoubleClickedAction = std::move(action); }
    void MultipleClicked();

    void onPress(const Touch&) final;

protected:
    /// Called on a press, if the button is interactable and the game clock is running.
    virtual void onTap() {}
};

class InputManager {
public:
    /// Sets isInteractable on every running InputButton. Inactive ones keep their state.
    static void RaiseOnSetInputButtonState(bool state);
};

}  // namespace vantorel
