/*
 * Runs queued work on a fixed number of threads, which share one mutex, one condition variable and
 * a queue that picks the next turn. A thread takes a turn under the lock, runs it without the
 * lock, then reports its seconds to the queue and to the totals by address. After finish() the
 * threads empty the queue before they end.
 */
#include "server/workers.h"

#include <algorithm>
#include <chrono>
#include <utility>

namespace vantorel {

// A count of 8 gives the limits 2, 4 and 8, and a count of 1 gives 1, 1 and 1.
Workers::Workers(int count)
    : queue_({.ofAddress = std::max(1, count / 4), .ofSlow = std::max(1, count / 2), .all = count}) {
    while (count-- > 0) threads_.emplace_back([this] { serve(); });
}

void Workers::run(Sender sender, std::function<void()> work) {
    {
        const std::lock_guard lock(mutex_);
        queue_.push(std::move(sender), std::move(work));
    }
    changed_.notify_one();
}

std::pair<std::string, double> Workers::takeBusiest() {
    const std::lock_guard lock(mutex_);
    const auto used = std::exchange(usedBy_, {});
    const auto most = std::ranges::max_element(used, {}, [](const auto& entry) { return entry.second; });
    return most == used.end() ? std::pair(std::string(), 0.) : std::pair(most->first, most->second);
}

void Workers::finish() {
    {
        const std::lock_guard lock(mutex_);
        isFinishing_ = true;
    }
    changed_.notify_all();
    for (std::thread& thread : threads_) thread.join();
    threads_.clear();
}

void Workers::serve() {
    using Clock = std::chrono::steady_clock;
    std::unique_lock lock(mutex_);
    while (!isFinishing_ || !queue_.isEmpty()) {
        auto turn = queue_.take();
        if (!turn) {
            changed_.wait(lock);
            continue;
        }
        if (queue_.hasTurn()) changed_.notify_one();
        lock.unlock();
        const auto begin = Clock::now();
        turn->work();
        // Destroys what the work has captured while the lock is free, since a destructor may be
        // slow or call run().
        turn->work = nullptr;
        const double seconds = std::chrono::duration<double>(Clock::now() - begin).count();
        lock.lock();
        queue_.finish(*turn, seconds);
        if (const std::string& address = turn->names[1]; !address.empty()) usedBy_[address] += seconds;
    }
    // Wakes the threads that still wait, as no new work may come to do it and finish() joins them
    // all.
    changed_.notify_all();
}

}  // namespace vantorel
