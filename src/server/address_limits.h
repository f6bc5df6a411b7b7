// Limits what the clients of one network address may do together.
#pragma once
#include <chrono>
#include <deque>
#include <string>
#include <unordered_map>

namespace vantorel {

class AddressLimit {
public:
    using Time = std::chrono::steady_clock::time_point;
    /// Each address may have `most` different things, such as devices, within the time.
    AddressLimit(int most, std::chrono::seconds within) : most_(size_t(most)), within_(within) {}

    /// Counts the thing, unless it would be one too many.
    bool allows(const std::string& address, const std::string& thing, Time now);

private:
    void forgetBefore(Time);

    const size_t most_;
    const std::chrono::seconds within_;
    std::unordered_map<std::string, std::deque<std::pair<Time, std::string>>> counted_;
    Time nextCleanUp_{};
};

}  // namespace vantorel
