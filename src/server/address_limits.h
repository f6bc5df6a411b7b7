// Limits what the clients of one network address, or one device, may do together.
#pragma once
#include <chrono>
#include <map>
#include <mutex>
#include <set>
#include <string>
#include <unordered_map>
#include <vector>

#include "records/documents/credentials.h"
#include "records/documents/documents.h"
#include "server/rate_limit.h"

namespace vantorel {

/// Whose limit counts: the account, or else the guest's device, save or network address. Who begins again with another
/// device or save still has the same account, and others at its address can't use up what it may do.
std::string limitedAs(const Caller&, const std::string& guest);
/// Returns each of the caller's accounts like that, so that nobody begins again by signing in with one more.
std::vector<std::string> eachLimitedAs(const Caller&, const std::string& guest);

/// Any thread may use it. Its memory has an end: when very many things are counted, it remembers them for less long.
class AddressLimit {
public:
    using Time = std::chrono::steady_clock::time_point;
    /// Each address may have `most` different things, such as devices, within the time.
    AddressLimit(int most, std::chrono::seconds within) : most_(size_t(most)), within_(within) {}

    /// Counts the thing, unless it would be one too many.
    bool allows(const std::string& address, const std::string& thing, Time now);
    /// Takes back what one such call has counted for nothing.
    void forget(const std::string& address, const std::string& thing);

private:
    struct Counted {
        Time first;
        std::string thing;
        int times;
    };
    void forgetBefore(Time);

    std::mutex mutex_;

    const size_t most_;
    const std::chrono::seconds within_;
    std::map<std::string, std::vector<Counted>> counted_;
    size_t things_ = 0;  // of all addresses
    Time nextCleanUp_{};
};

/// Counts what a commit does to others. When the commit ends, in whatever way, it takes back what hasn't happened.
/// Otherwise a guest could fill the limits with the names of those who were asked in vain.
class CommitCounts {
public:
    CommitCounts() = default;
    CommitCounts(const CommitCounts&) = delete;
    CommitCounts& operator=(const CommitCounts&) = delete;
    ~CommitCounts();

    /// It has happened if the store changes this document, or else with any commit that is stored.
    void add(AddressLimit&, std::string address, std::string thing, DocumentPath changed = {});
    /// Counts all. Returns false when one would be too many.
    bool areAllowed();
    void onStored(const std::vector<DocumentPath>& changed);

private:
    struct Count {
        AddressLimit* limit;
        std::string address, thing;
        DocumentPath changed;
        bool isTentative = false;  // counted, and to be taken back
    };
    std::vector<Count> counts_;
};

/// Gives each address a RateLimit.
class AddressRate {
public:
    AddressRate(double perSecond, double burst) : perSecond_(perSecond), burst_(burst) {}

    /// Counts one more event, or an amount. Returns false when it is over the limit.
    bool allows(const std::string& address, RateLimit::Time now, double amount = 1);

private:
    const double perSecond_, burst_;
    std::map<std::string, RateLimit> rates_;
    size_t kept_ = 0;
};

/// Limits what a group of devices uses together, such as all guests at a network address. When some have used it up,
/// each device may still use a small part more. Otherwise one guest could keep a whole school from saving.
class SharedRate {
public:
    SharedRate(double most, std::chrono::seconds within, double atOnce)
        : most_(most), within_(within), together_(most / double(within.count()), most * atOnce) {}

    bool allows(const std::string& group, const std::string& device, RateLimit::Time now, double amount);

private:
    const double most_;
    const std::chrono::seconds within_;
    AddressRate together_;
    // What each device has used of its part, by group. All begin again at the same time.
    std::unordered_map<std::string, std::unordered_map<std::string, double>> parts_;
    RateLimit::Time nextParts_{};
};

/// Limits how often a player changes each document. Games start again when somebody else has changed what they have
/// read, so a member who rewrites a document all the time could keep others in the team. Any thread may use it.
class ChangeLimit {
public:
    ChangeLimit(double perSecond, double burst) : rates_(perSecond, burst) {}

    using Changes = std::map<DocumentPath, double>;  // each counts as so many

    /// Counts the changes. Returns false, and counts nothing, when one of them has to wait.
    bool allows(const std::string& player, const Changes&);
    /// Takes back what was counted for nothing.
    void forget(const std::string& player, const Changes&);

private:
    std::mutex mutex_;
    AddressRate rates_;
};

}  // namespace vantorel
