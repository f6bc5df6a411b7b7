/*
 * Runs queued work on at most seven threads, and hands the callbacks to whoever calls step(). A
 * worker takes a pair from waiting_, runs its work without the lock, then moves the callback to
 * due_, which step() empties. One lock guards the queues and counters, and one condition variable
 * wakes both idle workers and finish().
 */
#include "engine/base/thread_pool.h"

#include <algorithm>
#include <exception>

#include "engine/base/guard.h"

namespace engine {
namespace {

// Asking for the number of processors reads a file, so it is done once.
const size_t MaxThreads = std::clamp(std::thread::hardware_concurrency(), 2u, 8u) - 1;

}  // namespace

ThreadPool::~ThreadPool() { joinThreads(); }

void ThreadPool::stopThreads() {
    // Must come first, since joinThreads() drops work that has not started.
    finish();
    joinThreads();
}

void ThreadPool::joinThreads() {
    {
        std::lock_guard guarded(lock_);
        ending_ = true;
        waiting_.clear();
    }
    changed_.notify_all();
    for (auto& thread : threads_) thread.join();
    threads_.clear();
    // Lets run() start workers again; with the flag still set they would return at once.
    ending_ = false;
}

void ThreadPool::run(std::function<void()> work, std::function<void()> then) {
    std::lock_guard guarded(lock_);
    waiting_.emplace_back(std::move(work), std::move(then));
    // The new work is already counted. With two threads, one busy and one item waiting before this
    // call, 1 + 2 > 2 asks for a third thread; with nothing waiting before, 1 + 1 is not more than
    // 2 and the idle thread takes it.
    bool needsThread = size_t(busy_) + waiting_.size() > threads_.size();
    if (needsThread && threads_.size() < MaxThreads) threads_.emplace_back([this] { workerLoop(); });
    // Wakes all, because finish() waits on the same variable and could swallow a single
    // notification.
    changed_.notify_all();
}

void ThreadPool::post(std::function<void()> call) {
    std::lock_guard guarded(lock_);
    due_.push_back(std::move(call));
}

void ThreadPool::workerLoop() {
    std::unique_lock held(lock_);
    while (true) {
        changed_.wait(held, [this] { return ending_ || !waiting_.empty(); });
        if (ending_) return;
        auto [work, then] = std::move(waiting_.front());
        waiting_.pop_front();
        busy_++;
        held.unlock();
        std::exception_ptr error;
        try {
            work();
        } catch (...) {
            error = std::current_exception();
        }
        // Destroys what the work captured while the lock is free and before busy_ falls, so it is
        // gone when finish() returns.
        work = nullptr;
        held.lock();
        busy_--;
        // Reported from the main thread, which owns the run's list of errors.
        if (error) due_.push_back([error] { guard("work in the background", [&] { std::rethrow_exception(error); }); });
        if (then) due_.push_back(std::move(then));
        changed_.notify_all();
    }
}

void ThreadPool::step() {
    std::vector<std::function<void()>> due;
    {
        std::lock_guard guarded(lock_);
        if (due_.empty()) return;
        // Taking the queue out lets callbacks call run() or post() without a deadlock. What they
        // post waits for the next step.
        due.swap(due_);
    }
    for (const auto& call : due) guard("what follows work in the background", call);
}

void ThreadPool::finish() {
    std::unique_lock held(lock_);
    changed_.wait(held, [this] { return waiting_.empty() && busy_ == 0; });
}

}  // namespace engine
