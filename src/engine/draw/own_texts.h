// Tells the game's own texts from those that other players write.
#pragma once
#include <string>

namespace engine {

/// Returns whether the game has translated this text. Such a text stays whole when it is a little too large for its
/// box, because that is easier to read than a part of it. The languages set this; without them, no text is the game's.
inline bool (*isOwnText)(const std::string& text) = nullptr;

}  // namespace engine
