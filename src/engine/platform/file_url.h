// Addresses of files and folders.
#pragma once
#include <filesystem>
#include <string>

namespace engine {

/// Returns the path as an address such as file:///home/ada/my%20games.
std::string fileUrl(const std::filesystem::path&);

}  // namespace engine
