// Threads that run the clients' requests in a fair order.
#pragma once
#include <condition_variable>
#include <functional>
#include <mutex>
#include <thread>
#include <vector>

#include "server/fair_queue.h"

namespace vantorel {

class Workers {
public:
    explicit Workers(int count);
    ~Workers() { finish(); }

    /// Any thread may call this. An exception of `work` ends the program.
    void run(Sender, std::function<void()> work);
    /// Returns when all work has been done.
    void finish();

private:
    void serve();

    std::mutex mutex_;
    std::condition_variable changed_;
    FairQueue<std::function<void()>> queue_;
    bool isFinishing_ = false;
    std::vector<std::thread> threads_;
};

}  // namespace vantorel
