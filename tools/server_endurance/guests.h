// Guests who send random requests to a server, each on a thread of its own.
#pragma once
#include <atomic>
#include <deque>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <thread>
#include <vector>

#include "random_requests.h"
#include "swarm.h"

struct GuestsOptions {
    std::string server;  // "ws://127.0.0.1:4321", which trusts the proxy at Proxy
    uint64_t seed = 1;
    std::vector<int> numbers = {};  // of the only requests to send; empty for all
    bool isSample = false;          // with few connections

    static constexpr const char* Proxy = "127.0.0.2";
};

class Guests {
public:
    /// The first identities are the guests. Two each share an address, and all others are distributed among them.
    Guests(const GuestsOptions&, const std::vector<GuestIdentity>&, int count);
    ~Guests();  // returns when all have left

    /// Describes the requests that have taken the longest in the last seconds.
    std::string describeRunning() const;
    int sent() const { return sent_; }

private:
    struct Request {
        int number;                      // -1 for a swarm
        std::atomic<double> begin, end;  // 0 before
        std::string beginning;
    };
    class Guest;

    std::optional<SwarmPlan> beginningSwarm() const;

    void show(const std::shared_ptr<Request>&);
    void remember(const std::string& type, int number, double cost);
    std::vector<std::vector<int>> costlyRequests() const;  // the numbers, for each type

    const GuestsOptions options_;
    const double start_;
    std::atomic<bool> isEnding_ = false;
    std::atomic<int> sent_ = 0;
    mutable std::mutex mutex_;
    std::deque<std::shared_ptr<Request>> requests_;  // the latest
    /// The costliest requests, by type and number. All guests often repeat them.
    std::map<std::string, std::map<int, double>> costs_;
    std::vector<std::thread> threads_;
};
