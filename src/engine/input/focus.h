// Whether the game's window has the input focus.
#pragma once

namespace engine {

/// True until the focus is lost, so always true without a window.
bool hasFocus();
/// Records the change and calls onFocus on the components.
void setFocus(bool focused);

}  // namespace engine
