// Holds the waiting routines and resumes each when its wait is over.
#pragma once
#include <functional>
#include <vector>

#include "engine/scene/routine.h"

namespace engine {

class RoutineScheduler {
public:
    void step();  // once a frame

    void sleep(RoutineFrame&, TimeWait::Clock, double length);
    void watch(RoutineFrame&, const std::function<bool()>& condition);  // the frame owns the condition
    void wake(const std::vector<Ref<RoutineFrame>>&);                   // the routine that they awaited has ended
    int count() const;  // of the routines that wait, without those that only await another one

private:
    struct Sleeper {
        double time;
        uint64_t order;
        Ref<RoutineFrame> frame;
        bool operator>(const Sleeper& o) const { return time != o.time ? time > o.time : order > o.order; }
    };
    struct Watcher {
        Ref<RoutineFrame> frame;
        const std::function<bool()>* condition;
    };
    static void add(std::vector<Sleeper>&, Sleeper);
    static std::vector<Sleeper> takeDue(std::vector<Sleeper>&, double time);
    void resume(const Ref<RoutineFrame>&);
    void resumeWoken();

    std::vector<Sleeper> game_, real_;  // min-heaps by wake time
    std::vector<Ref<RoutineFrame>> next_, woken_;
    std::vector<Watcher> watching_;
    uint64_t count_ = 0;
};

}  // namespace engine
