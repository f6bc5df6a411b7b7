/*
 * Changes values over time and calls back along the way. Tweens keeps the motions in one vector
 * sorted by id, and a Tween is just a handle with an id that is looked up at each use. Each frame
 * step() writes simple motions directly and sends the others through seek(), which turns a
 * position into loop, direction and progress. A sequence is a motion that seeks the motions it
 * leads. Callbacks may add motions and so move the vector, which is why the code goes by index and
 * fetches the element again after a call. Ended motions are marked at once and removed after the
 * loop in step().
 */
#include "engine/motion/tween.h"

#include <cstring>
#include <limits>
#include <list>
#include <numbers>
#include <optional>
#include <ranges>

#include "engine/base/guard.h"
#include "engine/scene/frame_rate.h"
#include "engine/scene/game.h"

namespace engine {

namespace {

constexpr int Endless = std::numeric_limits<int>::max();
constexpr float Beyond = std::numeric_limits<float>::infinity();
constexpr float Rounding = 1e-5f;  // seconds that may get lost in adding up frames
constexpr double Decorative = 7;   // seconds; a longer tween is decoration, such as a bird that crosses the map

// Kept in one word so that step() can test several states with a single mask.
enum Flags : uint16_t {
    Started = 1,    // it has read its start value
    Backwards = 2,  // in this loop
    Paused = 4,
    Led = 8,  // by a sequence
    Ended = 16,
    Done = 32,  // it has reached its end
    Slow = 64,  // needs more each frame than writing its numbers
    Yoyo = 128,
    RealTime = 256,
    Relative = 512,  // `to` is relative to the start value
    Turn = 1024,     // takes the shorter way round
};

// The values are indices into EventNames.
enum Event { Start, Update, Then, Finally };
constexpr const char* EventNames[] = {"a tween's onStart", "a tween's onUpdate", "a tween's then", "a tween's finally"};

/// Data that only some tweens need.
struct Extra {
    struct Listener {
        int event;
        // Tells a listener without an owner, which may run, from one whose owner has been
        // destroyed, which must not: `owner` is null in both cases.
        bool owned;
        Ref<const Mortal> owner;
        Tween::Callback call;
    };
    // A wait is a step with neither a call nor a tween; it merely makes the sequence longer.
    struct Step {  // of a sequence: another tween or a call
        float start, length;
        uint64_t tween;
        Tween::Callback call;

        float end() const { return start + length; }
    };

    std::list<Listener> listeners;  // a callback may add others while it runs
    std::vector<Ref<const Mortal>> owners;
    std::function<void(float)> set;
    std::optional<Curve> curve;

    bool sequence = false;
    std::vector<Step> steps;  // in order of their start
    int pass = 0;             // the loop that the steps are in
    // Starts before 0 so that a step at time 0 still lies ahead.
    float swept = -1;         // how far they have been played in that loop
};

}  // namespace

/// One tween. Most only write up to four numbers; these are stepped without looking at anything else.
struct Motion {
    // The fields that every frame reads come first, so that they share a cache line.
    Ref<const Mortal> target;
    // The first of `count` adjacent floats. It is null for setters and sequences; a swing sets it
    // with a count of 0, by which settle() recognises it.
    void* value = nullptr;
    uint16_t flags = 0;
    uint8_t count = 0;  // of the numbers
    Ease ease = Ease::OutQuad;
    float time = 0;  // in the present loop; below 0 while it is delayed
    float duration = 0;
    float from[4]{}, to[4]{};

    float delay = 0;
    int loop = 0, loops = 1;
    uint64_t id = 0;
    std::unique_ptr<Extra> extra;

    bool has(int flag) const { return flags & flag; }
    void set(int flag, bool on = true) { flags = uint16_t(on ? flags | flag : flags & ~flag); }
    Extra& more() {
        if (!extra) extra = std::make_unique<Extra>();
        return *extra;
    }
    /// Counts from the beginning, with the delay and over all loops; so does `length`.
    double position() const { return double(delay) + double(loop) * duration + time; }
    // An endless tween without duration is over after its delay, as its loops take no time.
    double length() const { return loops == Endless && duration > 0 ? Beyond : delay + double(loops) * duration; }

    void start() {
        if (!count) return;
        std::memcpy(from, value, count * sizeof(float));
        for (int i = 0; i < count; i++) {
            // Makes `to` absolute. This may happen just once per motion, which the Started flag
            // ensures.
            if (has(Relative)) to[i] += from[i];
            // Moves the start by whole turns and leaves the end exact. From 350 to 10 the
            // difference is -340, whose remainder is 20, so it turns from -10 to 10.
            if (has(Turn)) from[i] = to[i] - std::remainder(to[i] - from[i], 360.f);
        }
    }
    void write(float part) const {
        // At 1 the target is returned as it is, since the formula could miss it by a rounding
        // error.
        auto now = [&](int i) { return part == 1 ? to[i] : from[i] + (to[i] - from[i]) * part; };
        if (count == 1) {
            float one = now(0);
            std::memcpy(value, &one, sizeof one);
        } else {
            float all[] = {now(0), now(1), now(2), now(3)};
            std::memcpy(value, all, count == 2 ? 2 * sizeof(float) : sizeof all);
        }
    }
};

// ---- all tweens

Tweens::Tweens() = default;
Tweens::~Tweens() = default;

Motion* Tweens::find(uint64_t id) {
    // Ids rise as motions are added and sweepOut() keeps their order, so a binary search works. An
    // ended motion counts as missing although it stays in the vector until the sweep.
    auto found = std::ranges::lower_bound(motions_, id, {}, &Motion::id);
    return found == motions_.end() || found->id != id || found->has(Ended) ? nullptr : &*found;
}

size_t Tweens::indexOf(const Motion& motion) const { return size_t(&motion - motions_.data()); }

Tween Tweens::add(Motion motion) {
    motion.id = ++lastId_;
    motions_.push_back(std::move(motion));
    return {*this, lastId_};
}

int Tweens::running() const {
    return int(std::ranges::count_if(motions_, [](const Motion& m) { return !m.has(Ended); }));
}

void Tweens::kill(const std::function<bool(const Mortal&)>& meant) {
    // Ending a motion runs callbacks that may add others; the count taken here leaves those out.
    for (size_t i = 0, count = motions_.size(); i < count; i++)
        if (const Mortal* target = motions_[i].target.get(); target && meant(*target)) end(i);
}

void Tweens::settle(const Vec2& value) {
    // A swing that has not started has not moved the value, so it need not be completed.
    for (size_t i = 0, count = motions_.size(); i < count; i++)
        if (const Motion& motion = motions_[i]; motion.value == &value && !motion.count && motion.has(Started))
            Tween(*this, motion.id).complete();
}

void Tweens::step(float gameSeconds, float realSeconds) {
    // Tweens added by callbacks during the loop move from the next step on.
    for (size_t i = 0, count = motions_.size(); i < count; i++) {
        Motion& motion = motions_[i];
        float passed = motion.has(RealTime) ? realSeconds : gameSeconds;
        // The quick path: started, and neither slow, ended, led nor paused. Reaching the end of a
        // loop falls through to seek(), which handles the next loop, the exact end value and the
        // callbacks.
        if ((motion.flags & (Started | Slow | Ended | Led | Paused)) == Started && motion.target) {
            float time = motion.time + passed;
            if (time < motion.duration - Rounding) {
                motion.time = time;
                float part = time / motion.duration;
                motion.write(eased(motion.ease, motion.has(Backwards) ? 1 - part : part));
                continue;
            }
        }
        if (motion.has(Ended | Led | Paused)) continue;
        // A tween ends when its target or one of its further owners is gone. Its finally listeners
        // are still called.
        if (!alive(i)) {
            end(i);
            continue;
        }
        // While time stands still, a new tween does not start either, so its start value is read
        // later.
        if (passed <= 0) continue;
        seek(i, motion.position() + passed, false);
        // Read again by index, because seek() may have moved the vector.
        if (motions_[i].has(Done)) end(i);
    }
    if (someEnded_) sweepOut();
}

bool Tweens::alive(size_t i) const {
    const Motion& motion = motions_[i];
    if (!motion.target) return false;
    return !motion.extra || std::ranges::all_of(motion.extra->owners, [](const auto& owner) { return bool(owner); });
}

// `position` counts from the beginning, including the delay and all loops. With `silent`,
// onUpdate, then and a sequence's own calls are left out.
void Tweens::seek(size_t i, double position, bool silent) {
    if (motions_[i].has(Ended)) return;
    if (!alive(i)) return end(i);
    double inside = position - motions_[i].delay;
    // The start value is read when the delay is over and not when the tween is made, so a step of
    // a sequence starts from where the steps before it left the value.
    if (!motions_[i].has(Started)) {
        if (inside < 0) {
            motions_[i].time = float(inside);
            return;
        }
        motions_[i].set(Started);
        motions_[i].start();
        const double length = motions_[i].length();
        // A sequence does not ask for itself: each tween it leads comes through here when it
        // starts.
        if (length < Decorative && !(motions_[i].extra && motions_[i].extra->sequence)) keepFullFrameRate(length);
        raise(i, Start);
        if (motions_[i].has(Ended)) return;
    }

    // Taken only now, since an onStart callback may have moved the vector.
    Motion& motion = motions_[i];
    float duration = motion.duration, time = 0, part = inside < 0 ? 0 : 1;
    motion.loop = 0;
    if (duration > 0) {
        double within = std::max(0., inside);
        // For 3 loops of 0.5 s, 1.2 s lies in loop 2 at 0.2 s, a part of 0.4. At 1.5 s the
        // quotient is 3, and the limit keeps it in loop 2 at its end instead of opening a fourth.
        motion.loop = int(std::min(std::floor((within + Rounding) / duration), motion.loops - 1.));
        time = std::clamp(float(within - double(motion.loop) * duration), 0.f, duration);
        part = time / duration;
    }
    motion.time = inside < 0 ? float(inside) : time;
    motion.set(Backwards, motion.has(Yoyo) && motion.loop % 2);
    bool done = position >= motion.length() - Rounding;
    // Set before the reversal, so a yoyo with an even number of loops ends exactly at its start
    // value.
    if (done) part = 1;
    // Reversed before easing, so the way back retraces the same curve.
    if (motion.has(Backwards)) part = 1 - part;
    part = motion.extra && motion.extra->curve ? (*motion.extra->curve)(part) : eased(motion.ease, part);

    if (motion.count) {
        motion.write(part);
    } else if (motion.extra->sequence) {
        // An ease may overshoot, but the steps exist only within the sequence's duration.
        seekSteps(i, clamp01(part) * duration, silent);
    } else {
        Extra& extra = *motion.extra;  // its address stays valid when the callback adds tweens
        // A setter that fails would fail again every frame, so the tween ends.
        if (!guard("a tween's setter", [&] { extra.set(part); })) return end(i);
    }
    if (!silent) raise(i, Update);
    if (motions_[i].has(Ended)) return;

    // then is raised on arrival only: a led tween may be held at its end without repeating it, and
    // arrives anew after being played back. Done is stored before the call, so a then that
    // restarts a tween of some length clears it, and step() lets the tween go on.
    bool wasDone = motions_[i].has(Done);
    motions_[i].set(Done, done);
    if (done && !wasDone && !silent) raise(i, Then);
}

/// Plays the steps of a sequence through the whole interval, so that no callback is skipped.
void Tweens::seekSteps(size_t i, float time, bool silent) {
    Extra& extra = *motions_[i].extra;
    int loop = motions_[i].loop;
    float duration = motions_[i].duration;
    bool yoyo = motions_[i].has(Yoyo);
    // Going from 0.8 s in loop 0 to 0.1 s in loop 1 of a 1 s sequence plays the steps up to 1 s,
    // rewinds silently and then plays up to 0.1 s.
    while (extra.pass != loop && !motions_[i].has(Ended)) {
        bool onward = extra.pass < loop, backwards = yoyo && extra.pass % 2;
        // Leaves the loop at the edge where it ends in the present direction: a forward loop at
        // `duration` when going on, a backward one at 0, and the other way round when seeking
        // back.
        sweep(i, onward != backwards ? duration : 0, silent);
        extra.pass += onward ? 1 : -1;
        // The rewind goes beyond the edge, to -1 or a second past the end, so that a call placed
        // right at the edge is met again. A yoyo turns round and needs no rewind.
        if (!yoyo) sweep(i, onward ? -1 : duration + 1, true);
    }
    sweep(i, time, silent);
}

void Tweens::sweep(size_t i, float to, bool silent) {
    Extra& extra = *motions_[i].extra;
    float from = std::exchange(extra.swept, to);
    auto lead = [&](const Extra::Step& step) {
        // A step's callback may have ended the sequence.
        if (motions_[i].has(Ended)) return;
        if (step.call) {
            if (!silent) guard("a sequence's call", step.call);
        } else if (Motion* tween = find(step.tween)) {
            // For a step of 0.5 s that starts at 1 s, a time of 1.2 s gives 0.2 s, and 2 s gives
            // 0.5 s, its end. So a step that was passed within one frame is still brought to its
            // end.
            seek(indexOf(*tween), std::clamp(to - step.start, 0.f, step.length), silent);
        }
    };
    if (to > from) {
        // Takes the steps that reach into the interval after `from`, up to `to`. The margin keeps
        // a call that ran at `from` from running again.
        for (const auto& step : extra.steps)
            if (step.start <= to + Rounding && step.end() > from + Rounding) lead(step);
    } else if (to < from) {
        // Going back, the latest step comes first. Where two steps change the same value, the
        // earlier one writes last and its value stands.
        for (const auto& step : std::views::reverse(extra.steps))
            if (step.start < from - Rounding && step.end() >= to - Rounding) lead(step);
    }
}

void Tweens::raise(size_t i, int event) {
    if (!motions_[i].extra) return;
    for (const auto& listener : motions_[i].extra->listeners) {
        if (listener.event != event || (listener.owned && !listener.owner)) continue;
        // finally runs for an ended tween or a lost target as well. The other events stop there,
        // even between two listeners.
        if (event != Finally && (motions_[i].has(Ended) || !alive(i))) return;
        // A failing onUpdate would fail every frame, so it ends the tween; the other events are
        // not raised each frame.
        if (!guard(EventNames[event], listener.call) && event == Update) return end(i);
    }
}

void Tweens::end(size_t i) {
    if (motions_[i].has(Ended)) return;
    // Marked before any callback, so a finally that kills the same tween returns at once.
    motions_[i].set(Ended);
    someEnded_ = true;
    if (!motions_[i].extra) return;
    // step() passes over led tweens, so without their sequence they would stay forever. Their
    // finally comes before that of the sequence.
    for (const auto& step : motions_[i].extra->steps)
        if (Motion* tween = find(step.tween)) end(indexOf(*tween));
    raise(i, Finally);
}

void Tweens::sweepOut() {
    // Cleared first, because destroying the captures on return may end further tweens, which sets
    // it again for the next step.
    someEnded_ = false;
    std::vector<std::unique_ptr<Extra>> extras;  // destroyed last: their captures may end other tweens
    size_t kept = 0;
    for (Motion& motion : motions_) {
        if (motion.has(Ended)) {
            if (motion.extra) extras.push_back(std::move(motion.extra));
        } else {
            // Moves survivors forward in their order, which find() depends on.
            if (&motions_[kept] != &motion) motions_[kept] = std::move(motion);
            kept++;
        }
    }
    motions_.erase(motions_.begin() + std::ptrdiff_t(kept), motions_.end());
}

void killTweens(const Mortal& target) {
    state<Tweens>().kill([&](const Mortal& one) {
        // For an object, tweens that target one of its components are ended too.
        if (&one == &target) return true;
        auto* component = dynamic_cast<const Component*>(&one);
        return component && &component->object() == &target;
    });
}

// ---- handles

Motion* Tween::motion() const { return all_ ? all_->find(id_) : nullptr; }

bool Tween::running() const { return motion(); }

Tween Tween::ease(Ease ease) const {
    if (Motion* m = motion()) m->ease = ease;
    return *this;
}
Tween Tween::ease(Curve curve) const {
    if (Motion* m = motion()) {
        m->more().curve = std::move(curve);
        // The quick path in step() knows only the named eases.
        m->set(Slow);
    }
    return *this;
}
Tween Tween::delay(float seconds) const {
    if (Motion* m = motion()) {
        m->delay = seconds;
        // The time runs from -seconds to 0, so position() begins at 0.
        m->time = -seconds;
    }
    return *this;
}
Tween Tween::loops(int count) const {
    if (Motion* m = motion()) m->loops = std::max(1, count);
    return *this;
}
Tween Tween::endless() const { return loops(Endless); }
Tween Tween::yoyo() const {
    if (Motion* m = motion()) m->set(Yoyo);
    return *this;
}
Tween Tween::realTime() const {
    if (Motion* m = motion()) m->set(RealTime);
    return *this;
}
Tween Tween::of(const Mortal& owner) const {
    if (Motion* m = motion()) {
        m->more().owners.push_back(&owner);
        // The quick path checks the target alone, not the further owners.
        m->set(Slow);
    }
    return *this;
}

Tween Tween::listen(int event, const Mortal* owner, Callback call) const {
    if (Motion* m = motion()) {
        m->more().listeners.push_back({event, owner != nullptr, owner, std::move(call)});
        // Other events come from seek() and end(), which a quick motion reaches as well.
        if (event == Update) m->set(Slow);
    }
    return *this;
}
Tween Tween::onStart(Callback call) const { return listen(Start, nullptr, std::move(call)); }
Tween Tween::onUpdate(Callback call) const { return listen(Update, nullptr, std::move(call)); }
Tween Tween::then(Callback call) const { return listen(Then, nullptr, std::move(call)); }
Tween Tween::finally(const Mortal& owner, Callback call) const { return listen(Finally, &owner, std::move(call)); }

void Tween::pause() const {
    if (Motion* m = motion()) m->set(Paused);
}
void Tween::resume() const {
    if (Motion* m = motion()) m->set(Paused, false);
}
void Tween::restart() const {
    Motion* m = motion();
    // The sequence sets the position of a led tween, so it cannot be restarted or completed alone.
    if (!m || m->has(Led)) return;
    size_t i = all_->indexOf(*m);
    all_->seek(i, 0, true);
    // Goes back to before 0, so that steps and calls at time 0 are played again.
    if (m->extra && m->extra->sequence) all_->sweep(i, -1, true);
}
void Tween::complete() const {
    Motion* m = motion();
    if (!m || m->has(Led)) return;
    size_t i = all_->indexOf(*m);
    // An endless tween has no end to seek, so it is cut after the present loop: in loop 4, loops
    // becomes 5.
    if (m->loops == Endless) m->loops = m->loop + 1;
    all_->seek(i, m->length(), false);
    all_->end(i);
}
void Tween::kill() const {
    if (Motion* m = motion()) all_->end(all_->indexOf(*m));
}

Until Tween::operator co_await() const {
    // Waiting ends however the tween ends, also by kill() or with its target.
    return until([tween = *this] { return !tween.running(); });
}

// ---- making them

namespace {

// `value` must live as long as `owner`, as only the owner is checked before writing. `to` holds
// one, two or four numbers.
Tween change(const Mortal& owner, void* value, std::initializer_list<float> to, float seconds, int flags = 0) {
    Motion motion;
    motion.target = &owner;
    motion.value = value;
    motion.count = uint8_t(to.size());
    motion.duration = std::max(0.f, seconds);
    motion.flags = uint16_t(flags);
    std::ranges::copy(to, motion.to);
    return state<Tweens>().add(std::move(motion));
}

/// `set` receives the progress, from 0 to 1.
Tween call(const Mortal& owner, float seconds, std::function<void(float)> set) {
    Motion motion;
    motion.target = &owner;
    motion.duration = std::max(0.f, seconds);
    motion.flags = Slow;
    motion.more().set = std::move(set);
    return state<Tweens>().add(std::move(motion));
}

/// Moves in the world; `way` computes the position from the start position and the progress.
template <class Way>
Tween moveInWorld(Object& object, float seconds, Way way) {
    return call(object, seconds, [&object, way, from = std::optional<Vec2>()](float part) mutable {
        // Read at the first call, after any delay, and kept for all later ones.
        if (!from) from = object.worldPosition();
        object.setWorldPosition(way(*from, part));
    });
}

}  // namespace

Tween moveTo(Object& o, Vec2 to, float seconds) { return change(o, &o.position, {to.x, to.y}, seconds); }
Tween moveToX(Object& o, float x, float seconds) { return change(o, &o.position.x, {x}, seconds); }
Tween moveToY(Object& o, float y, float seconds) { return change(o, &o.position.y, {y}, seconds); }
Tween turnTo(Object& o, float degrees, float seconds) { return change(o, &o.rotation, {degrees}, seconds, Turn); }
Tween turnBy(Object& o, float degrees, float seconds) { return change(o, &o.rotation, {degrees}, seconds, Relative); }
Tween scaleTo(Object& o, Vec2 to, float seconds) { return change(o, &o.scale, {to.x, to.y}, seconds); }
Tween scaleTo(Object& o, float both, float seconds) { return scaleTo(o, {both, both}, seconds); }

Tween moveToLocal(Object& object, Vec2 to, float seconds) {
    return call(object, seconds, [&object, to, from = std::optional<Vec2>()](float part) mutable {
        if (!from) from = object.localPosition();
        object.setLocalPosition(lerp(*from, to, part));
    });
}

Tween moveToWorld(Object& object, Vec2 to, float seconds) {
    return moveInWorld(object, seconds, [to](Vec2 from, float part) { return lerp(from, to, part); });
}

Tween jumpTo(Object& object, Vec2 to, float height, float seconds, int jumps) {
    return moveInWorld(object, seconds, [=](Vec2 from, float part) {
        // With 2 jumps, 0.25 is 0.5 of the first hop, where 4 * 0.5 * 0.5 gives the full height.
        // At the end the fraction is 0, so the object lands on `to`.
        float hop = part * float(std::max(1, jumps));
        hop -= std::floor(hop);
        return lerp(from, to, part) + Vec2{0, height * 4 * hop * (1 - hop)};
    });
}

Tween moveAlong(Object& object, std::vector<Vec2> places, float seconds) {
    struct Mark {
        float way;
        Vec2 at;
    };
    return moveInWorld(object, seconds, [places, marks = std::vector<Mark>()](Vec2 from, float part) mutable {
        if (marks.empty()) {  // approximate the curve by short segments, each with its arc length
            constexpr int Pieces = 16;
            places.insert(places.begin(), from);
            marks.push_back({0, from});
            // Repeats the last place beyond the end, as the last piece has no place after it.
            auto place = [&](size_t i) { return places[std::min(i, places.size() - 1)]; };
            for (size_t i = 0; i + 1 < places.size(); i++) {
                Vec2 a = places[i], b = places[i + 1], leaving = (b - place(i ? i - 1 : 0)) * .5f,
                     arriving = (place(i + 2) - a) * .5f;
                for (int piece = 1; piece <= Pieces; piece++) {
                    float t = float(piece) / Pieces, t2 = t * t, t3 = t2 * t;
                    Vec2 at = a * (2 * t3 - 3 * t2 + 1) + b * (3 * t2 - 2 * t3) + leaving * (t3 - 2 * t2 + t) +
                              arriving * (t3 - t2);
                    marks.push_back({marks.back().way + (at - marks.back().at).length(), at});
                }
            }
        }
        float way = part * marks.back().way;
        // Searching by arc length instead of curve parameter makes equal progress cover equal
        // distance. An ease that overshoots stops at either end of the path.
        auto next = std::ranges::lower_bound(marks, way, {}, &Mark::way);
        if (next == marks.begin()) return marks.front().at;
        if (next == marks.end()) return marks.back().at;
        const Mark& before = next[-1];
        // The divisor is above 0, since `before` is less far along than `way` and `next` is not.
        return lerp(before.at, next->at, (way - before.way) / (next->way - before.way));
    });
}

Tween change(const Mortal& owner, float& value, float to, float seconds) {
    return change(owner, &value, {to}, seconds);
}
Tween change(const Mortal& owner, Vec2& value, Vec2 to, float seconds) {
    return change(owner, &value, {to.x, to.y}, seconds);
}
Tween change(const Mortal& owner, Colour& value, Colour to, float seconds) {
    return change(owner, &value, {to.r, to.g, to.b, to.a}, seconds);
}
Tween change(const Mortal& owner, float from, float to, float seconds, std::function<void(float)> set) {
    return call(owner, seconds, [=, set = std::move(set)](float part) { set(lerp(from, to, part)); });
}

namespace {
/// `way` returns the offset from the rest value.
template <class Way>
Tween swing(const Mortal& owner, Vec2& value, float seconds, Way way) {
    // Finish an earlier swing first, or its current offset would become the new rest value.
    state<Tweens>().settle(value);
    Motion motion;
    motion.target = &owner;
    motion.value = &value;
    motion.duration = std::max(0.f, seconds);
    motion.flags = Slow;
    // `way` already shapes the motion over time.
    motion.ease = Ease::Linear;
    motion.more().set = [&value, way, rest = std::optional<Vec2>()](float part) mutable {
        if (!rest) rest = value;
        value = part == 1 ? *rest : *rest + way(part);
    };
    return state<Tweens>().add(std::move(motion));
}
}  // namespace

Tween punch(const Mortal& owner, Vec2& value, Vec2 amount, float seconds, int swings, float elasticity) {
    return swing(owner, value, seconds, [=](float part) {
        // With 2 swings, 0.25 gives 0.75 of the amount, and 0.75 gives -0.25 times the elasticity.
        // At an elasticity of 0 it does not swing past the rest value.
        float out = (1 - part) * std::sin(part * float(swings) * std::numbers::pi_v<float>);
        return amount * (out < 0 ? out * elasticity : out);
    });
}

Tween shake(const Mortal& owner, Vec2& value, float strength, float seconds, int swings) {
    return swing(owner, value, seconds, [=](float part) {
        // Two waves of unrelated frequency look random, but are the same in every run.
        float wave = part * float(swings) * std::numbers::pi_v<float>;
        // The second wave starts at sin(2), so that much is taken off at first, and less towards
        // the end; the shake thus begins without a jump. The last factor lets it fade out.
        return Vec2{std::sin(wave), std::sin(wave * 1.37f + 2) - std::sin(2.f) * (1 - part)} * (strength * (1 - part));
    });
}

// ---- sequences

Sequence::Sequence() : Sequence(state<Tweens>()) {}

// Linear, so that time in the sequence equals time in its steps. The duration is 0 until steps are
// added.
Sequence::Sequence(const Mortal& owner) {
    Motion motion;
    motion.target = &owner;
    motion.flags = Slow;
    motion.ease = Ease::Linear;
    motion.more().sequence = true;
    static_cast<Tween&>(*this) = state<Tweens>().add(std::move(motion));
}

void Sequence::add(float at, float length, uint64_t tween, Callback call) {
    Motion* self = motion();
    if (!self) return;
    if (self->has(Started)) throw std::logic_error("a sequence that has started takes no more steps");
    auto& steps = self->extra->steps;
    // Steps with the same start keep the order in which they were added.
    steps.insert(std::ranges::upper_bound(steps, at, {}, &Extra::Step::start), {at, length, tween, std::move(call)});
    self->duration = std::max(self->duration, at + length);
    // join() starts here. After append(A), 0.5 s, append(B), 0.3 s, and join(C), 0.4 s, both B and
    // C start at 0.5 s and the sequence lasts 0.9 s.
    last_ = at;
}

Sequence& Sequence::insert(float seconds, Tween tween) {
    Motion* added = tween.motion();
    if (!added) return *this;
    if (added->length() == Beyond) throw std::logic_error("an endless tween cannot be a step of a sequence");
    added->set(Led);
    // The length is fixed here, with delay and loops, so these must be set on the tween before it
    // is inserted.
    add(seconds, float(added->length()), added->id, nullptr);
    return *this;
}
Sequence& Sequence::append(Tween tween) { return insert(length(), tween); }
Sequence& Sequence::join(Tween tween) { return insert(last_, tween); }
Sequence& Sequence::wait(float seconds) {
    add(length(), seconds, 0, nullptr);
    return *this;
}
Sequence& Sequence::call(Callback call) { return callAt(length(), std::move(call)); }
Sequence& Sequence::callAt(float seconds, Callback call) {
    add(seconds, 0, 0, std::move(call));
    return *this;
}
// The length of one loop, without the delay; 0 once the sequence has ended.
float Sequence::length() const { return motion() ? motion()->duration : 0; }

}  // namespace engine
