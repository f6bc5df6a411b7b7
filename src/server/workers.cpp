#include "server/workers.h"

#include <algorithm>
#include <chrono>
#include <utility>

namespace vantorel {

Workers::Workers(int count) : queue_(std::max(1, count / 4)) {
    while (count-- > 0) threads_.emplace_back([this] { serve(); });
}

void Workers::run(Sender sender, std::function<void()> work) {
    {
        const std::lock_guard lock(mutex_);
        queue_.push(std::move(sender), std::move(work));
    }
    changed_.notify_one();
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
        turn->work = nullptr;
        const double seconds = std::chrono::duration<double>(Clock::now() - begin).count();
        lock.lock();
        queue_.finish(*turn, seconds);
    }
    changed_.notify_all();
}

}  // namespace vantorel
