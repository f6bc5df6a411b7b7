// One failing callback must not take the frame with it: it is reported, counted, and the rest goes on.
#pragma once
#include <exception>
#include <string>
#include <string_view>

namespace engine {

void log(std::string_view line);

/// Tells of a fault that play survived. The run counts it, and a test fails when it didn't expect it.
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
