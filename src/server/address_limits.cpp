#include "server/address_limits.h"

#include <algorithm>

namespace vantorel {

bool AddressLimit::allows(const std::string& address, const std::string& thing, Time now) {
    if (now >= nextCleanUp_) forgetBefore(now - within_), nextCleanUp_ = now + within_ / 10;
    auto& counted = counted_[address];
    while (!counted.empty() && counted.front().first <= now - within_) counted.pop_front();
    if (std::ranges::any_of(counted, [&](const auto& entry) { return entry.second == thing; })) return true;
    if (counted.size() >= most_) return false;
    counted.emplace_back(now, thing);
    return true;
}

void AddressLimit::forgetBefore(Time time) {
    std::erase_if(counted_,
                  [&](const auto& entry) { return entry.second.empty() || entry.second.back().first <= time; });
}

}  // namespace vantorel
