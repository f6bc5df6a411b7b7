// Starts this program again, as a process that outlives this one.
#pragma once
#include <filesystem>
#include <string>
#include <vector>

namespace vantorel {

std::filesystem::path programPath();
void startProgram(const std::vector<std::string>& arguments);

}  // namespace vantorel
