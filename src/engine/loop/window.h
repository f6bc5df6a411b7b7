// Runs the game in a window.
#pragma once
#include <string>

namespace engine {

/// Returns when the player or the game quits. Throws when no window can be opened.
void runInWindow(const std::string& title, int width, int height);

/// In the user's browser or app store.
void openPage(const std::string& address);

}  // namespace engine
