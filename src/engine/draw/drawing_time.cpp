/*
 * Keeps a budget of seconds that refills as time passes, up to a limit, and refuses requests
 * beyond it.
 */
#include "engine/draw/drawing_time.h"

#include <algorithm>

namespace engine {

bool DrawingTime::take(double seconds) {
    constexpr double Returned = .1;  // in each second
    const std::lock_guard guarded(lock_);
    const auto now = Clock::now();
    // Ten seconds of waiting give back one.
    left_ = std::min(Most, left_ + std::chrono::duration<double>(now - updated_).count() * Returned);
    updated_ = now;
    if (left_ < seconds) return false;
    left_ -= seconds;
    return true;
}

}  // namespace engine
