// Work that would make a frame late.
#pragma once
#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>
#include <vector>

namespace engine {

/// state<ThreadPool>()
class ThreadPool {
public:
    ~ThreadPool();

    /// `work` runs on another thread and touches nothing of the game; `then` follows on the main thread in a later
    /// frame, also when `work` threw: the fault is reported.
    void run(std::function<void()> work, std::function<void()> then = {});
    /// Any thread may hand a call to the main thread, which makes it in its next frame.
    void post(std::function<void()>);

    void step();    // makes the calls that are due
    void finish();  // waits until no work is left; its calls are made at the next step

private:
    void workOff();

    std::mutex lock_;
    std::condition_variable changed_;
    std::deque<std::pair<std::function<void()>, std::function<void()>>> waiting_;
    std::vector<std::function<void()>> due_;
    std::vector<std::thread> threads_;
    int busy_ = 0;
    bool ending_ = false;
};

}  // namespace engine
