// Tweens animate a value over time. A tween ends when its target is destroyed.
//
//     moveTo(plate, {3, 1}, .4f).ease(Ease::OutBack).realTime().then([this] { ring(); });
//     Sequence(*this).append(scaleTo(star, 1.2f, .2f)).join(fadeTo(glow, 0, .2f)).wait(.5f).call([this] { close(); });
//     co_await turnTo(lid, 90, .3f);
#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "engine/motion/ease.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"

namespace engine {

class Tweens;
struct Motion;

/// A weak handle: dropping it does not stop the tween, and it may outlive its tween.
class Tween {
public:
    using Callback = std::function<void()>;

    Tween() = default;
    bool running() const;  // also while it is paused or waits for its delay

    Tween ease(Ease) const;  // the default is OutQuad, and Linear for a sequence
    Tween ease(Curve) const;
    Tween delay(float seconds) const;
    Tween loops(int) const;
    Tween endless() const;
    Tween yoyo() const;      // every second loop runs backwards
    Tween realTime() const;  // keeps running while game time is paused
    /// Also ends the tween when `owner` is destroyed. Use it when the callbacks capture more than the target.
    Tween of(const Mortal& owner) const;

    // Callbacks. They are not called once the target is destroyed.
    Tween onStart(Callback) const;  // after the delay
    Tween onUpdate(Callback) const;
    Tween then(Callback) const;  // when it has reached its end
    /// Is called once when the tween completes, is killed or loses its target, unless `owner` was destroyed.
    Tween finally(const Mortal& owner, Callback) const;

    void pause() const;
    void resume() const;
    void restart() const;
    void complete() const;  // jumps to its end; an endless one to the end of its loop
    void kill() const;      // stops it and leaves the value as it is

    Until operator co_await() const;  // until it has ended, in whatever way

protected:
    friend class Tweens;
    friend class Sequence;
    Tween(Tweens& all, uint64_t id) : all_(&all), id_(id) {}
    Motion* motion() const;  // null when it has ended
    Tween listen(int event, const Mortal* owner, Callback) const;
    Ref<Tweens> all_;
    uint64_t id_ = 0;
};

/// Plays tweens one after another. Configure a tween before adding it: from then on the sequence drives it.
class Sequence : public Tween {
public:
    Sequence();
    explicit Sequence(const Mortal& owner);  // ends when the owner is destroyed

    Sequence& append(Tween);
    Sequence& join(Tween);  // starts together with the previous step
    Sequence& insert(float seconds, Tween);
    Sequence& wait(float seconds);
    Sequence& call(Callback);
    Sequence& callAt(float seconds, Callback);

private:
    void add(float at, float length, uint64_t tween, Callback);
    float length() const;
    float last_ = 0;  // where the latest step begins
};

// ---- objects
Tween moveTo(Object&, Vec2 position, float seconds);  // Object::position, from its anchors
Tween moveToX(Object&, float x, float seconds);
Tween moveToY(Object&, float y, float seconds);
Tween moveToLocal(Object&, Vec2, float seconds);
Tween moveToWorld(Object&, Vec2, float seconds);
/// Jumps to a world position. A negative height bends the arc downwards.
Tween jumpTo(Object&, Vec2 world, float height, float seconds, int jumps = 1);
/// Moves at constant speed along a spline through these world positions.
Tween moveAlong(Object&, std::vector<Vec2> world, float seconds);
Tween turnTo(Object&, float degrees, float seconds);  // the shorter way round
Tween turnBy(Object&, float degrees, float seconds);
Tween scaleTo(Object&, Vec2, float seconds);
Tween scaleTo(Object&, float both, float seconds);

// ---- any value that lives as long as its owner
Tween change(const Mortal& owner, float& value, float to, float seconds);
Tween change(const Mortal& owner, Vec2& value, Vec2 to, float seconds);
Tween change(const Mortal& owner, Colour& value, Colour to, float seconds);
Tween change(const Mortal& owner, float from, float to, float seconds, std::function<void(float)> set);
/// A damped oscillation that starts with `amount`. `elasticity` scales the swings to the other side.
Tween punch(const Mortal& owner, Vec2& value, Vec2 amount, float seconds, int swings = 10, float elasticity = 1);
Tween shake(const Mortal& owner, Vec2& value, float strength, float seconds, int swings = 10);

// ---- anything with a `colour`, `alpha` or `amount` field
template <class T>
Tween fadeTo(T& thing, float alpha, float seconds) {
    if constexpr (requires { thing.alpha; })
        return change(thing, thing.alpha, alpha, seconds);
    else
        return change(thing, thing.colour.a, alpha, seconds);
}
template <class T>
Tween colourTo(T& thing, Colour colour, float seconds) {
    return change(thing, thing.colour, colour, seconds);
}
template <class T>
Tween fillTo(T& thing, float amount, float seconds) {
    return change(thing, thing.amount, amount, seconds);
}

/// Kills the tweens of an object and its components, or those of one component.
void killTweens(const Mortal& target);

/// Owns and steps all tweens.
class Tweens : public Mortal {
public:
    Tweens();
    ~Tweens() override;

    void step(float gameSeconds, float realSeconds);
    int running() const;
    Tween add(Motion);
    void kill(const std::function<bool(const Mortal& target)>&);
    void settle(const Vec2& value);  // completes any punch or shake of this value

private:
    friend class Tween;
    friend class Sequence;

    Motion* find(uint64_t id);
    // By index, since callbacks may add tweens and so move the others in memory.
    size_t indexOf(const Motion&) const;
    bool alive(size_t) const;
    void seek(size_t, double position, bool silent);
    void seekSteps(size_t, float time, bool silent);
    void sweep(size_t, float to, bool silent);
    void raise(size_t, int event);
    void end(size_t);
    void sweepOut();

    std::vector<Motion> motions_;  // in order of their ids
    uint64_t lastId_ = 0;
    bool someEnded_ = false;
};

}  // namespace engine
