// Limits what a client's request may cost. It holds for requests of every kind, because the parser, the access rules,
// the store and the wait for the database count what they do.
#pragma once
#include <atomic>
#include <chrono>
#include <cstddef>
#include <ctime>
#include <random>

#include "core/vantorel.h"
#include "engine/base/work_meter.h"

namespace vantorel {

/// What this thread has computed. Unlike a clock, it doesn't run faster on a busy computer.
inline double processorSeconds() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
}

/// Thrown within a request that costs too much, or whose client has left.
struct CostsTooMuch {};

class RequestCost : public WorkMeter {
public:
    // A value takes about 100 bytes of memory, and a request of JSON only two.
    static constexpr size_t MostInMessage = 100'000;
    static constexpr size_t MostValues = 500'000;  // with the documents that it reads and writes

    /// What a request reads may be hidden from the player. So nobody can tell from the limit how much that is, unless
    /// with millions of long requests.
    static size_t aboutMostValues() {
        thread_local std::random_device random;  // whoever found out some numbers of a generator would know the next
        std::uniform_int_distribution<size_t> part(0, MostValues / 4);
        return MostValues + part(random) + part(random);
    }

    explicit RequestCost(size_t mostValues = aboutMostValues(), const std::atomic<bool>* hasLeft = nullptr)
        : left_(mostValues), hasLeft_(hasLeft) {}

private:
    using Clock = std::chrono::steady_clock;
    static constexpr double MostSeconds = 1;  // of the processor, because on a busy computer everything takes longer
    // A game may write and end at once, so a short request goes on without it.
    static constexpr double LongestAfterwards = .5;  // seconds

    void onWork(size_t values) override {
        if (values > left_) throw CostsTooMuch();
        left_ -= values;
        if (values > 0 && ++counts_ % 1000 != 0) return;
        const double seconds = std::chrono::duration<double>(Clock::now() - begin_).count();
        const bool isAbandoned = hasLeft_ && *hasLeft_ && seconds > LongestAfterwards;
        // It takes much longer to ask for the processor's time than for the clock's.
        if (isAbandoned || (seconds > MostSeconds && processorSeconds() - beginOfWork_ > MostSeconds))
            throw CostsTooMuch();
    }

    size_t left_, counts_ = 0;
    const std::atomic<bool>* const hasLeft_;
    const Clock::time_point begin_ = Clock::now();
    const double beginOfWork_ = processorSeconds();
};

}  // namespace vantorel
