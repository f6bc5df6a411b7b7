#pragma once
#include <string>

namespace engine {

/// For the player to paste elsewhere. Does nothing without a window.
void copyToClipboard(const std::string&);

}  // namespace engine
