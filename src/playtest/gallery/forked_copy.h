// Tries something out in a copy of the running game.
#pragma once
#include <functional>
#include <optional>

namespace vantorel {

/// Runs `work` in a forked process and waits for its answer; nothing when the copy crashed or threw. What the copy does
/// to the game and its save is lost with it. The caller must not have a Screen, whose threads a fork would lose.
std::optional<bool> runInForkedCopy(const std::function<bool()>& work);

}  // namespace vantorel
