#include "core/input_button.h"

#include <utility>

#include "engine/game.h"
#include "engine/world.h"

namespace vantorel {

bool InputButton::AcceptsTap() {
    if (!isInteractable || game().clock.stopped()) return false;
    isItemClicked = true;
    return true;
}

void InputButton::MultipleClicked() {
    if (auto action = std::exchange(itemDoubleClickedAction, nullptr)) action();
}

void InputManager::RaiseOnSetInputButtonState(bool state) {
    for (InputButton* button : findAll<InputButton>())
        if (button->running()) button->SetIntrectable(state);
}

}  // namespace vantorel
