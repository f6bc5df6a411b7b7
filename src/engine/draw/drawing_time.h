// Limits the processor time that the slow pictures of one folder take together. A hostile pack may have hundreds of
// them.
#pragma once
#include <chrono>
#include <mutex>

namespace engine {

/// Any thread may use it. What was taken comes back slowly, so that a slow computer can play for hours.
class DrawingTime {
public:
    static constexpr double Most = 6;  // seconds; the game's own pictures need none of it at the usual sizes

    /// Returns false when not that much is left.
    bool take(double seconds);

private:
    using Clock = std::chrono::steady_clock;

    std::mutex lock_;
    double left_ = Most;
    Clock::time_point updated_ = Clock::now();
};

}  // namespace engine
