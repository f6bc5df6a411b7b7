// Leaves a trace of a crash for the next start, which reports it.
#pragma once
#include <filesystem>
#include <string>

namespace engine {

/// When a fault ends the program, writes the signal and the calls that led to it into a file in this folder.
void traceCrashes(const std::filesystem::path& folder);

/// Returns what an earlier process wrote, and deletes it. Returns "" when there is nothing.
std::string takeCrashTrace(const std::filesystem::path& folder);

/// Gives signal handlers a stack of their own, because a full stack leaves no room for them. It can be called again.
void provideSignalStack();

}  // namespace engine
