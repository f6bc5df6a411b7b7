/*
 * Passes a press on to a button's onTap only while the button accepts input and the game clock
 * runs.
 */
#include "core/input_button.h"

#include <utility>

#include "engine/scene/game.h"
#include "engine/scene/world.h"

namespace vantorel {

DEFINE_COMPONENT(InputButton)

void InputButton::onPress(const Touch& touch) {
    if (!isInteractable || game().clock.stopped()) return;
    // The press handling may destroy this button; the reference is then null and onTap is skipped.
    Ref<InputButton> self = this;
    ItemClickedOnce();
    TouchArea::onPress(touch);
    if (self) onTap();
}

void InputButton::MultipleClicked() {
    // The action is taken out before it runs, so it may set a new one.
    if (auto action = std::exchange(itemDoubleClickedAction, nullptr)) action();
}

void InputManager::RaiseOnSetInputButtonState(bool state) {
    for (InputButton* button : findAll<InputButton>())
        if (button->running()) button->SetIntrectable(state);
}

}  // namespace vantorel
