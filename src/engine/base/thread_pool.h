// Runs slow work on other threads, so that it doesn't delay a frame.
#pragma once
#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>
#include <vector>

namespace engine {

/// Get the run's pool with state<ThreadPool>().
class ThreadPool {
public:
    ~ThreadPool();

    /// Runs `work` on another thread, where it must not touch game state. `then` runs on the main thread in a later
    /// frame, even if `work` threw; the exception is reported.
    void run(std::function<void()> work, std::function<void()> then = {});
    /// Queues a callback for the main thread's next frame. Any thread may call this.
    void post(std::function<void()>);

    void step();    // runs the queued callbacks
    void finish();  // blocks until all work is done; its callbacks run in the next step
    /// Finishes all work and ends the threads, as a fork requires. New work starts them again.
    void stopThreads();

private:
    void joinThreads();
    void workerLoop();

    std::mutex lock_;
    std::condition_variable changed_;
    std::deque<std::pair<std::function<void()>, std::function<void()>>> waiting_;
    std::vector<std::function<void()>> due_;
    std::vector<std::thread> threads_;
    int busy_ = 0;
    bool ending_ = false;
};

}  // namespace engine
