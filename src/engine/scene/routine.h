// Work that goes on over frames, written from top to bottom:
//
//     Routine Customer::visit() {
//         co_await seconds(2);                    // game time; realSeconds for a watch's
//         co_await until([&] { return served; });
//         co_await walkAway();                    // another routine, which stops with this one
//     }
//
// A routine runs to its first wait at once. A member function of a component is hosted by that component: it ends when
// the component dies or its object is switched off, and is refused while the object is off. Lambdas go through `run`,
// which keeps them and what they captured alive.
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

/// The part of a running routine that the engine keeps.
class RoutineFrame : public Mortal {
public:
    explicit RoutineFrame(Component* host);
    ~RoutineFrame() override;
    void stop();  // at its next wait when it is running right now
    void resume();

    /// Stops all that `host` hosts.
    static void stopAll(Component& host);

private:
    friend class Routine;
    friend class Wait;
    struct First;
    struct Last;
    void unlink();
    void caught();  // reports the exception in flight

    std::coroutine_handle<> handle_;
    Component* host_;
    RoutineFrame *before_ = nullptr, *after_ = nullptr;  // its neighbours on the host
    std::vector<Ref<RoutineFrame>> waiters_;
    Ref<RoutineFrame> owned_;  // the step it waits for, which ends with it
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

/// A weak handle: letting go of it changes nothing.
class Routine {
public:
    struct promise_type : RoutineFrame {
        promise_type() : RoutineFrame(nullptr) {}
        template <class Host, class... Args>
            requires std::derived_from<Host, Component>
        explicit promise_type(Host& host, Args&...) : RoutineFrame(&host) {}

        Routine get_return_object() {
            handle_ = std::coroutine_handle<promise_type>::from_promise(*this);
            return Routine(this);
        }
        First initial_suspend();
        Last final_suspend() noexcept { return {this}; }
        void return_void() {}
        void unhandled_exception() { caught(); }
    };

    Routine() = default;
    bool running() const { return bool(frame_); }
    void stop() {
        if (frame_) frame_->stop();
    }

    class Awaiter;
    Awaiter operator co_await() &;   // waits until it has ended, in whatever way
    Awaiter operator co_await() &&;  // the same, and a routine that stops takes this one with it

private:
    explicit Routine(RoutineFrame* frame) : frame_(frame) {}
    Ref<RoutineFrame> frame_;
};

/// Base of all that a routine can wait for.
class Wait {
protected:
    /// True when the routine goes to sleep; false when it was stopped meanwhile and is gone.
    static bool suspend(RoutineFrame&);
    static void join(RoutineFrame& waiting, RoutineFrame& step, bool owned);
};

class Routine::Awaiter : Wait {
public:
    Awaiter(Ref<RoutineFrame> step, bool owned) : step_(step), owned_(owned) {}
    bool await_ready() const { return !step_; }
    void await_suspend(std::coroutine_handle<promise_type> self) {
        join(self.promise(), *step_, owned_);
        suspend(self.promise());
    }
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

/// Asked once a frame. One that throws is reported and ends the wait's routine.
class Until : Wait {
public:
    explicit Until(std::function<bool()> condition) : condition_(std::move(condition)) {}
    bool await_ready() const { return condition_(); }
    void await_suspend(std::coroutine_handle<Routine::promise_type> self) { watch(self.promise()); }
    void await_resume() const {}

private:
    void watch(RoutineFrame&);
    std::function<bool()> condition_;
};
inline Until until(std::function<bool()> condition) { return Until(std::move(condition)); }

/// An answer that somebody gives later, once: a popup's choice, the end of an ad. Copies share it.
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

/// Runs a lambda that is a routine: run(*this, [this]() -> Routine { co_await seconds(1); ... });
template <class Host, class Body>
    requires std::derived_from<Host, Component>
Routine run(Host& /*host*/, Body body) {
    co_await body();
}
/// Calls it once, when the time has passed.
Routine after(Component& host, double gameSeconds, std::function<void()>);
Routine afterReal(Component& host, double realSeconds, std::function<void()>);

}  // namespace engine
