#include "server/address_limits.h"

#include <algorithm>

namespace vantorel {

std::string limitedAs(const Caller& caller, const std::string& guest) {
    if (caller.accounts.empty()) return guest;
    const auto& [platform, id] = *caller.accounts.begin();  // players can choose their id on some platforms
    return "account " + platform + " " + id;
}

bool AddressLimit::allows(const std::string& address, const std::string& thing, Time now) {
    const std::lock_guard lock(mutex_);
    if (now >= nextCleanUp_) forgetBefore(now - within_), nextCleanUp_ = now + within_ / 10;
    auto& counted = counted_[address];
    std::erase_if(counted, [&](const Counted& each) { return each.first <= now - within_; });
    if (const auto known = std::ranges::find(counted, thing, &Counted::thing); known != counted.end())
        return known->times++, true;
    if (counted.size() >= most_) return false;
    counted.push_back({now, thing, 1});
    return true;
}

void AddressLimit::forget(const std::string& address, const std::string& thing) {
    const std::lock_guard lock(mutex_);
    const auto counted = counted_.find(address);
    if (counted == counted_.end()) return;
    std::erase_if(counted->second, [&](Counted& each) { return each.thing == thing && --each.times == 0; });
    if (counted->second.empty()) counted_.erase(counted);  // clients make up thousands of names
}

void AddressLimit::forgetBefore(Time time) {
    std::erase_if(counted_,
                  [&](const auto& entry) { return entry.second.empty() || entry.second.back().first <= time; });
}

bool AddressRate::allows(const std::string& address, RateLimit::Time now, double amount) {
    if (rates_.size() > 2 * kept_ + 100) {
        std::erase_if(rates_, [&](const auto& entry) { return entry.second.isIdle(now); });
        kept_ = rates_.size();
    }
    return rates_.try_emplace(address, perSecond_, burst_, now).first->second.allows(now, amount);
}

bool SharedRate::allows(const std::string& group, const std::string& device, RateLimit::Time now, double amount) {
    constexpr size_t FewestParts = 500;  // or the first devices would get much
    if (together_.allows(group, now, amount)) return true;
    if (now >= nextParts_) parts_.clear(), nextParts_ = now + within_;
    auto& parts = parts_[group];
    double& used = parts[device];
    if (used + amount > most_ / double(std::max(parts.size(), FewestParts))) return false;
    used += amount;
    return true;
}

bool ChangeLimit::allows(const std::string& player, const std::set<DocumentPath>& documents) {
    const std::lock_guard lock(mutex_);
    const auto now = std::chrono::steady_clock::now();
    std::vector<std::string> counted;
    for (const DocumentPath& document : documents) {
        counted.push_back(player + " " + document.text());
        if (rates_.allows(counted.back(), now)) continue;
        counted.pop_back();
        for (const std::string& each : counted) rates_.allows(each, now, -1);
        return false;
    }
    return true;
}

void ChangeLimit::forget(const std::string& player, const std::set<DocumentPath>& documents) {
    const std::lock_guard lock(mutex_);
    for (const DocumentPath& document : documents)
        rates_.allows(player + " " + document.text(), std::chrono::steady_clock::now(), -1);
}

}  // namespace vantorel
