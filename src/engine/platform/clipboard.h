#pragma once
#include <string>

namespace engine {

/// Puts the text on the system's clipboard. Does nothing without a window.
void copyToClipboard(const std::string&);
std::string textOnClipboard();

}  // namespace engine
