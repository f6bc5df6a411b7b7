// The folders in which the desktop and its programs keep a user's files.
#pragma once
#include <filesystem>

namespace engine {

/// Returns the folder that an XDG variable names, or else one below the home folder:
/// userFolder("XDG_CONFIG_HOME", ".config").
std::filesystem::path userFolder(const char* variable, const char* usual);

}  // namespace engine
