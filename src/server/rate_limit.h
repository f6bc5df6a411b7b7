// Limits how often something may happen, but allows bursts.
#pragma once
#include <algorithm>
#include <chrono>

namespace vantorel {

class RateLimit {
public:
    using Time = std::chrono::steady_clock::time_point;
    RateLimit(double perSecond, double burst, Time now)
        : perSecond_(perSecond), burst_(burst), left_(burst), at_(now) {}

    /// Counts one more event, or an amount such as bytes. Returns false when it is over the limit.
    bool allows(Time now, double amount = 1) {
        left_ = std::min(burst_, left_ + perSecond_ * std::chrono::duration<double>(now - at_).count());
        at_ = now;
        if (left_ < amount) return false;
        left_ -= amount;
        return true;
    }

    /// Whether it has forgotten all events, so that a new limit would be the same.
    bool isIdle(Time now) const {
        return left_ + perSecond_ * std::chrono::duration<double>(now - at_).count() >= burst_;
    }

private:
    double perSecond_, burst_, left_;
    Time at_;
};

}  // namespace vantorel
