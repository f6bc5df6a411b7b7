/*
 * Limits how much callers may do in a time, by counting either different things per address or
 * amounts per name. A commit lists its counts in CommitCounts with add(), counts them with
 * areAllowed() and reports success with onStored(); the destructor takes back what hasn't
 * happened. AddressLimit and ChangeLimit lock their own mutex, while AddressRate and SharedRate
 * leave that to their caller.
 */
#include "server/address_limits.h"

#include <algorithm>
#include <utility>

#include "engine/base/digest.h"

namespace vantorel {

namespace {

// When so many are remembered, allows() forgets those older than half the time, then a quarter and
// so on, until at most 100'000 are left.
constexpr size_t MostThings = 200'000;  // some 60 MB

/// Clients choose long names, too.
std::string shortened(const std::string& name) { return name.size() <= 64 ? name : sha256(name); }

}  // namespace

std::string limitedAs(const Caller& caller, const std::string& guest) { return eachLimitedAs(caller, guest).front(); }

std::vector<std::string> eachLimitedAs(const Caller& caller, const std::string& guest) {
    if (caller.accounts.empty()) return {guest};
    std::vector<std::string> names;
    for (const auto& [platform, id] : caller.accounts)  // players can choose their id on some platforms
        names.push_back("account " + platform + " " + id);
    return names;
}

bool AddressLimit::allows(const std::string& address, const std::string& thing, Time now) {
    const std::string name = shortened(thing);
    const std::lock_guard lock(mutex_);
    if (now >= nextCleanUp_) forgetBefore(now - within_), nextCleanUp_ = now + within_ / 10;
    // Clients could otherwise fill the memory. The limits then hold for a shorter time.
    if (things_ >= MostThings)
        for (auto remembered = within_ / 2; things_ > MostThings / 2; remembered /= 2) forgetBefore(now - remembered);
    auto& counted = counted_[shortened(address)];
    things_ -= std::erase_if(counted, [&](const Counted& each) { return each.first <= now - within_; });
    // A known thing passes even when the address is full, and its time isn't renewed. With a limit
    // of 2 and A and B counted, A passes again, but C must wait until one of them expires.
    if (const auto known = std::ranges::find(counted, name, &Counted::thing); known != counted.end())
        return known->times++, true;
    if (counted.size() >= most_) return false;
    counted.push_back({now, name, 1});
    things_++;
    return true;
}

void AddressLimit::forget(const std::string& address, const std::string& thing) {
    const std::string name = shortened(thing);
    const std::lock_guard lock(mutex_);
    const auto counted = counted_.find(shortened(address));
    if (counted == counted_.end()) return;
    // Takes back one call. A thing that was allowed twice stays counted after the first forget().
    things_ -= std::erase_if(counted->second, [&](Counted& each) { return each.thing == name && --each.times == 0; });
    if (counted->second.empty()) counted_.erase(counted);
}

void AddressLimit::forgetBefore(Time time) {
    for (auto& [address, counted] : counted_)
        things_ -= std::erase_if(counted, [&](const Counted& each) { return each.first <= time; });
    std::erase_if(counted_, [](const auto& entry) { return entry.second.empty(); });
}

CommitCounts::~CommitCounts() {
    for (const Count& each : counts_)
        if (each.isTentative) each.limit->forget(each.address, each.thing);
}

void CommitCounts::add(AddressLimit& limit, std::string address, std::string thing, DocumentPath changed) {
    counts_.push_back({&limit, std::move(address), std::move(thing), std::move(changed)});
}

bool CommitCounts::areAllowed() {
    return std::ranges::all_of(counts_, [](Count& each) {
        // all_of stops at the first refusal, so later counts stay untouched and the destructor
        // takes back just those that were counted.
        return each.isTentative = each.limit->allows(each.address, each.thing, AddressLimit::Time::clock::now());
    });
}

void CommitCounts::onStored(const std::vector<DocumentPath>& changed) {
    const std::set<DocumentPath> paths(changed.begin(), changed.end());
    for (Count& each : counts_) each.isTentative = each.changed && !paths.contains(each.changed);
}

bool AddressRate::allows(const std::string& address, RateLimit::Time now, double amount) {
    // Cleans up only after the map has grown: first at 101 entries, and if 80 of them stay, next
    // at 261.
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
    // The device is already in parts, so it counts here too. With most_ = 1000, up to 500 devices
    // get 2 each, and 1000 devices get 1 each.
    if (used + amount > most_ / double(std::max(parts.size(), FewestParts))) return false;
    used += amount;
    return true;
}

bool ChangeLimit::allows(const std::string& player, const Changes& changes) {
    const std::lock_guard lock(mutex_);
    const auto now = std::chrono::steady_clock::now();
    for (auto next = changes.begin(); next != changes.end(); ++next) {
        // If the third document is refused, the second and the first are given back with negative
        // amounts.
        if (rates_.allows(player + " " + next->first.text(), now, next->second)) continue;
        while (next != changes.begin()) --next, rates_.allows(player + " " + next->first.text(), now, -next->second);
        return false;
    }
    return true;
}

void ChangeLimit::forget(const std::string& player, const Changes& changes) {
    const std::lock_guard lock(mutex_);
    for (const auto& [document, count] : changes)
        rates_.allows(player + " " + document.text(), std::chrono::steady_clock::now(), -count);
}

}  // namespace vantorel
