// Changes that run by themselves, and end by themselves when their target dies:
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

/// A weak handle: letting go of it changes nothing, and it may outlive its tween.
class Tween {
public:
    using Callback = std::function<void()>;

    Tween() = default;
    bool running() const;  // also while it is paused or waits for its delay

    Tween ease(Ease) const;  // OutQuad when nothing is said; a sequence runs evenly
    Tween ease(Curve) const;
    Tween delay(float seconds) const;
    Tween loops(int) const;
    Tween endless() const;
    Tween yoyo() const;      // every second loop runs backwards
    Tween realTime() const;  // goes on while the game's time stands still
    /// Dies with this one too: name whoever the callbacks use besides the target.
    Tween of(const Mortal& owner) const;

    // What to call. These are silent once the target is dead.
    Tween onStart(Callback) const;  // after the delay
    Tween onUpdate(Callback) const;
    Tween then(Callback) const;  // when it has reached its end
    /// Once, however it ended: by itself, killed, or with its target. Silent only when the owner is dead.
    Tween finally(const Mortal& owner, Callback) const;

    void pause() const;
    void resume() const;
    void restart() const;
    void complete() const;  // jumps to its end; an endless one to the end of its loop
    void kill() const;      // stays where it is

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

/// Tweens in their order. Set up a tween before adding it; the sequence then leads it, in the sequence's time.
class Sequence : public Tween {
public:
    Sequence();
    explicit Sequence(const Mortal& owner);  // dies with it

    Sequence& append(Tween);
    Sequence& join(Tween);  // together with the one added before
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
/// Hops to a place in the world; a negative height bends the way downwards.
Tween jumpTo(Object&, Vec2 world, float height, float seconds, int jumps = 1);
/// At an even speed on a smooth way from where it is through these places in the world.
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
/// Swings out by `amount` and back, ever less. Elasticity: how far it swings to the other side.
Tween punch(const Mortal& owner, Vec2& value, Vec2 amount, float seconds, int swings = 10, float elasticity = 1);
Tween shake(const Mortal& owner, Vec2& value, float strength, float seconds, int swings = 10);

// ---- whatever has a colour, an alpha or, as bars do, an amount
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

/// All of an object, with those of its components; or all of one component.
void killTweens(const Mortal& target);
void killAllTweens();

/// All tweens of a run.
class Tweens : public Mortal {
public:
    Tweens();
    ~Tweens() override;

    void step(float gameSeconds, float realSeconds);
    int running() const;
    Tween add(Motion);
    void kill(const std::function<bool(const Mortal& target)>&);
    void settle(const Vec2& value);  // completes what punches or shakes it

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
