// Tells the game's own texts from those that other players write.
#pragma once
#include <string>

namespace engine {

/// Returns whether the game has translated this text. Such a text is never shortened, because a word that is a little
/// too wide for its box is easier to read than a part of it. The languages set this; without them, no text is the
/// game's own.
inline bool (*isOwnText)(const std::string& text) = nullptr;

}  // namespace engine
