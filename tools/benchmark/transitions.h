// Times the ways between the screens, as a player with a display of 60 frames a second waits for them.
#pragma once
#include <filesystem>

/// Prints each step's time and the main thread's own time in it, in ms. `folder` keeps the save between calls: the
/// first call creates it.
void timeTransitions(const std::filesystem::path& folder);
