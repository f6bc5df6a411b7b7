// Threads that run the clients' requests in a fair order.
#pragma once
#include <condition_variable>
#include <functional>
#include <mutex>
#include <string>
#include <thread>
#include <unordered_map>
#include <utility>
#include <vector>

#include "server/fair_queue.h"

namespace vantorel {

class Workers {
public:
    explicit Workers(int count);
    ~Workers() { finish(); }

    /// Any thread may call this. An exception of `work` ends the program.
    void run(Sender, std::function<void()> work);
    /// Returns the network address that has used the most time since the last call, and the seconds.
    std::pair<std::string, double> takeBusiest();
    /// Returns when all work has been done.
    void finish();

private:
    void serve();

    std::mutex mutex_;
    std::condition_variable changed_;
    FairQueue<std::function<void()>> queue_;
    std::unordered_map<std::string, double> usedBy_;  // seconds, by address
    bool isFinishing_ = false;
    std::vector<std::thread> threads_;
};

}  // namespace vantorel
