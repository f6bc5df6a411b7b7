// A routine is a coroutine that the engine resumes, for work that takes several frames:
//
//     Routine Customer::visit() {
//         co_await seconds(2);                    // game time; realSeconds ignores pauses
//         co_await until([&] { return served; });
//         co_await walkAway();                    // another routine, which stops with this one
//     }
//
// A routine runs up to its first wait when it is called. Its host is its first parameter if that is a Mortal, so a
// member function is hosted by its own object. The routine stops when its host is destroyed. If the host is a
// component, the routine also stops when the object is deactivated, and does not start while the object is inactive.
//
// Start a lambda with `run`, which keeps its captures alive. Start a flow that pays on `lastingHost()`.
#pragma once
#include <coroutine>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "engine/base/ref.h"
#include "engine/scene/component.h"

namespace engine {

class Routine;

/// The engine's state of a running routine.
class RoutineFrame : public Mortal, Hosted {
public:
    explicit RoutineFrame(const Mortal* host) : Hosted(host) {}
    void stop() final;  // a routine that is executing right now stops at its next wait
    void resume();

    using Hosted::stopAll;

private:
    friend class Routine;
    friend class Wait;
    struct First;
    struct Last;
    void reportException();  // call it from a catch block

    std::coroutine_handle<> handle_;
    std::vector<Ref<RoutineFrame>> waiters_;
    Ref<RoutineFrame> owned_;  // the routine that this one awaits and stops with itself
    bool executing_ = true, stopping_ = false;
};

struct RoutineFrame::First {
    bool allowed;
    bool await_ready() const { return allowed; }
    void await_suspend(std::coroutine_handle<> self) const { self.destroy(); }
    void await_resume() const {}
};
struct RoutineFrame::Last {
    bool await_ready() const noexcept { return false; }
    void await_suspend(std::coroutine_handle<> self) const noexcept;
    void await_resume() const noexcept {}
    RoutineFrame* frame;
};

/// A weak handle to a routine. Dropping the handle does not stop the routine.
class Routine {
public:
    struct promise_type : RoutineFrame {
        promise_type() : RoutineFrame(nullptr) {}
        template <class Host, class... Args>
            requires std::derived_from<Host, Mortal>
        explicit promise_type(Host& host, Args&...) : RoutineFrame(&host) {}

        Routine get_return_object() {
            handle_ = std::coroutine_handle<promise_type>::from_promise(*this);
            return Routine(this);
        }
        First initial_suspend();
        Last final_suspend() noexcept { return {this}; }
        void return_void() {}
        void unhandled_exception() { reportException(); }
    };

    Routine() = default;
    bool running() const { return bool(frame_); }
    void stop() {
        if (frame_) frame_->stop();
    }

    class Awaiter;
    /// Waits until the routine has finished, failed or been stopped.
    Awaiter operator co_await() &;
    /// Also stops the awaited routine when the waiting one stops, unless it runs on `lastingHost()`.
    Awaiter operator co_await() &&;

private:
    explicit Routine(RoutineFrame* frame) : frame_(frame) {}
    Ref<RoutineFrame> frame_;
};

/// The base class of everything that a routine can wait for.
class Wait {
protected:
    /// Returns false if the routine was stopped while it executed. Its frame and this awaiter are then destroyed.
    static bool suspend(RoutineFrame&);
    /// Ends a routine that was stopped while it executed. Its host may be gone, so it must not pass even a wait that
    /// is already over.
    static bool endIfStopped(RoutineFrame&);
    static void join(RoutineFrame& waiting, RoutineFrame& step, bool owned);
};

class Routine::Awaiter : Wait {
public:
    Awaiter(Ref<RoutineFrame> step, bool owned) : step_(step), owned_(owned) {}
    bool await_ready() const { return false; }
    bool await_suspend(std::coroutine_handle<promise_type> self);
    void await_resume() const {}

private:
    Ref<RoutineFrame> step_;
    bool owned_;
};
inline Routine::Awaiter Routine::operator co_await() & { return {frame_, false}; }
inline Routine::Awaiter Routine::operator co_await() && { return {frame_, true}; }

class TimeWait : Wait {
public:
    enum class Clock { Game, Real, Frame };
    TimeWait(Clock clock, double length) : clock_(clock), length_(length) {}
    bool await_ready() const { return false; }
    void await_suspend(std::coroutine_handle<Routine::promise_type> self) { sleep(self.promise()); }
    void await_resume() const {}

private:
    void sleep(RoutineFrame&);
    Clock clock_;
    double length_;
};
inline TimeWait seconds(double length) { return {TimeWait::Clock::Game, length}; }
inline TimeWait realSeconds(double length) { return {TimeWait::Clock::Real, length}; }
inline TimeWait nextFrame() { return {TimeWait::Clock::Frame, 0}; }

/// Checks the condition at once and then in every frame. If it throws, the error is reported and the routine stops.
class Until : Wait {
public:
    explicit Until(std::function<bool()> condition) : condition_(std::move(condition)) {}
    bool await_ready() const { return false; }
    bool await_suspend(std::coroutine_handle<Routine::promise_type> self);
    void await_resume() const {}

private:
    std::function<bool()> condition_;
};
inline Until until(std::function<bool()> condition) { return Until(std::move(condition)); }

/// An awaitable result that arrives later, such as a popup's choice or the end of an ad. Only the first `give` counts.
/// Copies share the result.
template <class T>
class Answer {
public:
    Answer() = default;
    explicit Answer(T known) { give(std::move(known)); }

    void give(T value) const {
        if (!*value_) *value_ = std::move(value);
    }
    bool given() const { return value_->has_value(); }

    auto operator co_await() const {
        struct Awaiter : Until {
            std::shared_ptr<std::optional<T>> value;
            explicit Awaiter(std::shared_ptr<std::optional<T>> v) : Until([v] { return v->has_value(); }), value(v) {}
            T await_resume() const { return **value; }
        };
        return Awaiter(value_);
    }

private:
    std::shared_ptr<std::optional<T>> value_ = std::make_shared<std::optional<T>>();
};

/// Runs a lambda as a routine: run(*this, [this]() -> Routine { co_await seconds(1); ... });
template <class Body>
Routine run(const Mortal& /*host*/, Body body) {
    co_await body();
}
/// Calls the function once after a delay, unless the host's routines are stopped first.
Routine after(const Mortal& host, double gameSeconds, std::function<void()>);
Routine afterReal(const Mortal& host, double realSeconds, std::function<void()>);

/// Returns the host that lasts as long as the Game. A flow that pays runs here and never on a panel, which may close
/// or lose its scene before the answer arrives. Capture a Ref to the panel, never `this`:
///
///     run(lastingHost(), [panel = Ref(this)]() -> Routine {
///         if (co_await watchAd()) payReward();
///         if (panel) panel->refresh();
///     });
const Mortal& lastingHost();

}  // namespace engine
