// Limits what the clients of one network address, or one device, may do together.
#pragma once
#include <chrono>
#include <deque>
#include <mutex>
#include <string>
#include <unordered_map>

#include "server/rate_limit.h"

namespace vantorel {

/// Any thread may use it.
class AddressLimit {
public:
    using Time = std::chrono::steady_clock::time_point;
    /// Each address may have `most` different things, such as devices, within the time.
    AddressLimit(int most, std::chrono::seconds within) : most_(size_t(most)), within_(within) {}

    /// Counts the thing, unless it would be one too many.
    bool allows(const std::string& address, const std::string& thing, Time now);
    /// Takes back what was counted for nothing.
    void forget(const std::string& address, const std::string& thing);

private:
    void forgetBefore(Time);

    std::mutex mutex_;

    const size_t most_;
    const std::chrono::seconds within_;
    std::unordered_map<std::string, std::deque<std::pair<Time, std::string>>> counted_;
    Time nextCleanUp_{};
};

/// Gives each address a RateLimit.
class AddressRate {
public:
    AddressRate(double perSecond, double burst) : perSecond_(perSecond), burst_(burst) {}

    /// Counts one more event, or an amount. Returns false when it is over the limit.
    bool allows(const std::string& address, RateLimit::Time now, double amount = 1);

private:
    const double perSecond_, burst_;
    std::unordered_map<std::string, RateLimit> rates_;
    size_t kept_ = 0;
};

}  // namespace vantorel
