// What can be tapped in a kitchen.
#pragma once
#include <functional>

#include "core/vantorel.h"
#include "engine/sprites/touch_area.h"

namespace vantorel {

/// Base of the stations' and dishes' tap handlers.
class InputButton : public TouchArea {
    COMPONENT_FROM(InputButton, TouchArea)

    bool isInteractable = false;  // the level switches it when play starts
    bool isItemClicked = false;   // tutorials clear it and wait for the next tap
    std::function<void()> itemDoubleClickedAction;

    void SetIntrectable(bool state) { isInteractable = state; }
    void SetIsItemClicked(bool value) { isItemClicked = value; }
    bool GetIsItemClicked() const { return isItemClicked; }
    void ItemClickedOnce() { isItemClicked = true; }

    /// Runs once, after the next multi-tap that threw the item away.
    void SetMultipleClickAction(std::function<void()> action) { itemDoubleClickedAction = std::move(action); }
    void MultipleClicked();

    void onPress(const Touch&) final;

protected:
    /// The finger came down while play is on and stations are open.
    virtual void OnTap() {}
};

class InputManager {
public:
    /// Opens or closes every station that is switched on; the others keep their state.
    static void RaiseOnSetInputButtonState(bool state);
};

}  // namespace vantorel
