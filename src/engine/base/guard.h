// Error reporting. `guard` catches and reports a callback's exception, so that the rest of the frame still runs.
#pragma once
#include <exception>
#include <string>
#include <string_view>

namespace engine {

// Both escape what a terminal would obey, such as control characters and those that turn the direction of writing.
// Operators read texts of players, who could otherwise change or hide what stands there. The escapes are those of JSON,
// so printed JSON stays valid.
void log(std::string_view line);    // to the standard error
void print(std::string_view line);  // to the standard output

/// Logs an error that the game survived. The Game counts it, and a test fails unless it expects the error.
void reportError(std::string_view where, std::string_view what);

template <class Callback>
bool guard(std::string_view where, Callback&& callback) {
    try {
        callback();
        return true;
    } catch (const std::exception& error) {
        reportError(where, error.what());
    } catch (...) {
        reportError(where, "unknown exception");
    }
    return false;
}

}  // namespace engine
