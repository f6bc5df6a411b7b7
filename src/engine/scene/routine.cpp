/*
 * Runs coroutines that wait for time, a frame, a condition or one another. A wait suspends its
 * frame and enters it in a scheduler list or among the waiters of the routine it awaits; step()
 * takes out what is due and resumes it, and a routine that ends passes its waiters to wake(). The
 * lists hold Refs, so a routine that has ended is skipped there. A routine stopped while its own
 * code runs can't be destroyed at once: stopping_ is set, and its next wait ends it.
 */
#include "engine/scene/routine.h"

#include <algorithm>
#include <utility>

#include "engine/base/guard.h"
#include "engine/scene/game.h"
#include "engine/scene/object.h"
#include "engine/scene/routine_scheduler.h"

namespace engine {

namespace {
struct LastingHost : Mortal {};
}  // namespace

const Mortal& lastingHost() { return state<LastingHost>(); }

void RoutineFrame::stop() {
    if (owned_) owned_->stop();
    if (executing_) {
        stopping_ = true;
        return;
    }
    // The waiters are moved out first, because destroy() frees this frame along with its members.
    auto waiters = std::move(waiters_);
    handle_.destroy();
    if (!waiters.empty() && hasGame()) state<RoutineScheduler>().wake(waiters);
}

void RoutineFrame::resume() {
    executing_ = true;
    // Done before resuming, since the coroutine may end and free this frame. The step that it
    // waited for is over.
    owned_ = nullptr;
    handle_.resume();
}

void RoutineFrame::reportException() {
    std::string where = "a routine";
    if (const Mortal* owner = host()) where += " of " + typeText(typeid(*owner));
    if (const auto* component = dynamic_cast<const Component*>(host())) where += " of '" + pathOf(*component) + "'";
    guard(where, [] { throw; });
}

void RoutineFrame::Last::await_suspend(std::coroutine_handle<> self) const noexcept {
    auto waiters = std::move(frame->waiters_);
    self.destroy();  // this awaiter is gone now too
    if (!waiters.empty()) state<RoutineScheduler>().wake(waiters);
}

RoutineFrame::First Routine::promise_type::initial_suspend() {
    const auto* component = dynamic_cast<const Component*>(host());
    bool allowed = !component || component->object().activeInTree();
    if (!allowed) log("no routine starts on '" + pathOf(*component) + "' while it is switched off");
    return {allowed};
}

bool Wait::suspend(RoutineFrame& frame) {
    // Cleared first, or stop() would only set the flag again. After false the frame and the
    // awaiter inside it are gone, so callers must not touch them.
    frame.executing_ = false;
    if (!frame.stopping_) return true;
    frame.stop();
    return false;
}

bool Wait::endIfStopped(RoutineFrame& frame) { return frame.stopping_ && !suspend(frame); }

void Wait::join(RoutineFrame& waiting, RoutineFrame& step, bool owned) {
    step.waiters_.push_back(&waiting);
    // An owned step stops with its waiter, except on the lasting host, where it runs on.
    if (owned && step.host() != &lastingHost()) waiting.owned_ = &step;
}

bool Routine::Awaiter::await_suspend(std::coroutine_handle<promise_type> self) {
    if (!step_) return endIfStopped(self.promise());
    // Joined first, so that a pending stop reaches the owned step too. The result is true even if
    // the frame was destroyed, because false would resume it.
    join(self.promise(), *step_, owned_);
    suspend(self.promise());
    return true;
}

void TimeWait::sleep(RoutineFrame& frame) {
    Clock clock = clock_;
    double length = length_;
    if (suspend(frame)) state<RoutineScheduler>().sleep(frame, clock, length);
}

bool Until::await_suspend(std::coroutine_handle<Routine::promise_type> self) {
    RoutineFrame& frame = self.promise();
    if (endIfStopped(frame)) return true;
    const auto& condition = condition_;
    // A condition that holds already lets the routine continue in the same frame. Otherwise the
    // scheduler keeps a pointer to it, which stays valid because the awaiter lives in the
    // suspended coroutine.
    if (condition()) return false;
    if (suspend(frame)) state<RoutineScheduler>().watch(frame, condition);
    return true;
}

Routine after(const Mortal& /*host*/, double gameSeconds, std::function<void()> call) {
    co_await seconds(gameSeconds);
    call();
}

Routine afterReal(const Mortal& /*host*/, double length, std::function<void()> call) {
    co_await realSeconds(length);
    call();
}

// ---- the scheduler

int RoutineScheduler::count() const {
    const auto isAlive = [](const auto& waiting) { return bool(waiting.frame); };
    return int(std::ranges::count_if(game_, isAlive) + std::ranges::count_if(real_, isAlive) +
               std::ranges::count_if(watching_, isAlive) +
               std::ranges::count_if(next_, [](const auto& frame) { return bool(frame); }));
}

void RoutineScheduler::sleep(RoutineFrame& frame, TimeWait::Clock clock, double length) {
    if (clock == TimeWait::Clock::Frame) {
        next_.push_back(&frame);
        return;
    }
    const engine::Clock& now = game().clock;
    bool real = clock == TimeWait::Clock::Real;
    add(real ? real_ : game_, {(real ? now.realTime : now.time) + std::max(0., length), count_++, &frame});
}

void RoutineScheduler::add(std::vector<Sleeper>& sleepers, Sleeper sleeper) {
    sleepers.push_back(sleeper);
    std::ranges::push_heap(sleepers, std::greater{});
}

std::vector<RoutineScheduler::Sleeper> RoutineScheduler::takeDue(std::vector<Sleeper>& sleepers, double time) {
    std::vector<Sleeper> due;
    // A microsecond of tolerance absorbs rounding. Dead sleepers at the front go too, whatever
    // their time.
    while (!sleepers.empty() && (sleepers.front().time <= time + 1e-6 || !sleepers.front().frame)) {
        std::ranges::pop_heap(sleepers, std::greater{});
        due.push_back(sleepers.back());
        sleepers.pop_back();
    }
    return due;
}

void RoutineScheduler::watch(RoutineFrame& frame, const std::function<bool()>& condition) {
    watching_.push_back({&frame, &condition});
}

void RoutineScheduler::wake(const std::vector<Ref<RoutineFrame>>& frames) {
    // They resume later, because the code that ended the awaited routine may be in the middle of a change.
    woken_.insert(woken_.end(), frames.begin(), frames.end());
}

void RoutineScheduler::step() {
    const engine::Clock& now = game().clock;
    // Collect the due routines first, so that one that waits again sleeps at least until the next frame.
    const auto frames = std::exchange(next_, {});
    const auto inGame = takeDue(game_, now.time), inReality = takeDue(real_, now.realTime);
    const auto watching = std::exchange(watching_, {});

    for (const auto& frame : frames) resume(frame);
    for (const Sleeper& sleeper : inGame) {
        // An earlier routine may have stopped game time, so the rest go back with their old times
        // and stay due.
        if (now.stopped())
            add(game_, sleeper);  // game time was stopped earlier in this frame
        else
            resume(sleeper.frame);
    }
    for (const Sleeper& sleeper : inReality) resume(sleeper.frame);
    for (size_t i = 0; i < watching.size(); i++) {
        Ref<RoutineFrame> frame = watching[i].frame;
        if (!frame) continue;
        bool met = false;
        // A condition that throws ends its routine. It may also end the routine by itself, hence
        // the second check.
        if (!guard("a routine's condition", [&] { met = (*watching[i].condition)(); })) {
            if (frame) frame->stop();
            continue;
        }
        if (!frame) continue;
        if (met)
            frame->resume();
        else
            watching_.push_back(watching[i]);
        // Routines that waited for one that just ended run before the next condition is tested.
        resumeWoken();
    }
    resumeWoken();
}

void RoutineScheduler::resume(const Ref<RoutineFrame>& frame) {
    if (frame) frame->resume();
    resumeWoken();
}

void RoutineScheduler::resumeWoken() {
    while (!woken_.empty()) {
        // Resumed routines may wake more, so the batch is moved out and the loop repeats until
        // none are left.
        auto frames = std::move(woken_);
        woken_.clear();
        for (const auto& frame : frames)
            if (frame) frame->resume();
    }
}

}  // namespace engine
