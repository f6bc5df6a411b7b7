// Error reporting. `guard` catches and reports a callback's exception, so that the rest of the frame still runs.
#pragma once
#include <exception>
#include <string>
#include <string_view>

namespace engine {

void log(std::string_view line);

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
