// Starts this program again, as a process that outlives this one.
#pragma once
#include <filesystem>
#include <string>
#include <vector>

namespace vantorel {

/// Through this environment variable, a Wayland desktop or another program lets a new one come to the front.
constexpr const char* ActivationTokenVariable = "XDG_ACTIVATION_TOKEN";

std::filesystem::path programPath();
void startProgram(const std::vector<std::string>& arguments);

}  // namespace vantorel
