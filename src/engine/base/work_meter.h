// Counts what a thread does for somebody else, such as a client of a server, so that no request costs too much:
//
//     struct Meter : WorkMeter {
//         size_t left = 1000;
//         void onWork(size_t values) override { values > left ? throw TooMuch() : void(left -= values); }
//     };
//     Meter meter;  // counts until it is destroyed
//     handle(request);
//
// Code whose time or memory grows with what others send or store reports the values that it handles.
#pragma once
#include <cstddef>
#include <utility>

namespace engine {

class WorkMeter {
public:
    WorkMeter() : outer_(std::exchange(current_, this)) {}
    virtual ~WorkMeter() { current_ = outer_; }
    WorkMeter(const WorkMeter&) = delete;

    /// Does nothing on a thread without a meter.
    static void count(size_t values) {
        if (current_) current_->onWork(values);
    }

protected:
    virtual void onWork(size_t values) = 0;  // ends the work by throwing an exception
    /// For a meter that limits a part of the work: the meter around it counts as well.
    void countOutside(size_t values) {
        if (outer_) outer_->onWork(values);
    }

private:
    inline static thread_local WorkMeter* current_ = nullptr;
    WorkMeter* const outer_;
};

/// Counts nothing and so never ends the work. For a part that the meters around it must leave out.
class UncountedWork : public WorkMeter {
    void onWork(size_t) override {}
};

}  // namespace engine
