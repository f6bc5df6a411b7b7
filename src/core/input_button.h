// What can be tapped in a kitchen.
#pragma once
#include <functional>

#include "core/vantorel.h"
#include "engine/component.h"

namespace vantorel {

/// Base of the stations' and dishes' tap handlers. A tap begins with `AcceptsTap`:
///
///     void onPress(const Touch&) override { if (AcceptsTap()) Serve(); }
class InputButton : public Component {
    COMPONENT(InputButton)

    bool isInteractable = false;  // the level switches it when play starts
    bool isItemClicked = false;   // tutorials clear it and wait for the next tap
    std::function<void()> itemDoubleClickedAction;

    void SetIntrectable(bool state) { isInteractable = state; }
    void SetIsItemClicked(bool value) { isItemClicked = value; }
    bool GetIsItemClicked() const { return isItemClicked; }
    void ItemClickedOnce() { isItemClicked = true; }
    /// False while the game stands still or stations are locked; else the tap is marked.
    bool AcceptsTap();

    /// Runs once, after the next multi-tap that threw the item away.
    void SetMultipleClickAction(std::function<void()> action) { itemDoubleClickedAction = std::move(action); }
    void MultipleClicked();
};

class InputManager {
public:
    /// Locks or unlocks every station that is switched on; the others keep their state.
    static void RaiseOnSetInputButtonState(bool state);
};

}  // namespace vantorel
