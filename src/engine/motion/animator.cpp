/*
 * Plays named clips on the objects below an animator. begin() resolves each track of a clip to a
 * joint, which stands for one property of one object and remembers its rest value, and pose()
 * writes the joints from the time in the clip. step() advances that time, poses, raises the events
 * it passed and goes on to the clip's next state. Switching an object or raising an event may
 * begin another state halfway through, so the loops compare begun_ with the count they started
 * with and stop once it differs.
 */
#include "engine/motion/animator.h"

#include <algorithm>
#include <cmath>

#include "engine/base/guard.h"
#include "engine/scene/game.h"
#include "engine/scene/object.h"

namespace engine {

DEFINE_COMPONENT(Animator)

namespace {

/// Finds a descendant by id, at any depth.
Object* findPart(Object& top, const std::string& id) {
    if (id.empty()) return &top;
    // Depth first: a child is tested before its own descendants, and these before its next
    // sibling. With duplicate ids the first one in that order is taken.
    for (int i = 0; i < top.childCount(); i++) {
        Object& inner = top.child(i);
        if (inner.id() == id) return &inner;
        if (Object* found = findPart(inner, id)) return found;
    }
    return nullptr;
}

// Relies on X, Y and Turn being the first values of Animated.
bool isAdded(Animated property) { return property <= Animated::Turn; }  // added to the rest value; others multiply it

}  // namespace

// ---- states

const AnimationClip* Animator::find(std::string_view name) const { return animation ? animation->find(name) : nullptr; }

float Animator::length(std::string_view name) const {
    const AnimationClip* clip = find(name);
    return clip ? clip->length : 0;
}

void Animator::play(const std::string& name) {
    // ended() is true without a clip, so playing a clipless state again begins it anew, while a
    // clip that still runs is left alone.
    if (!is(name) || ended()) playFrom(name, 0);
}

void Animator::playFrom(const std::string& name, float part) {
    const AnimationClip* clip = find(name);
    if (!clip && !open) {
        auto known = animation ? animation->names() : std::vector<std::string>();
        reportError("'" + pathOf(*this) + "'", "no state is called '" + name + "'" + suggestion(name, known));
        return;
    }
    // Half of a clip of 0.8 s starts at 0.4 s. An open state without a clip starts at 0.
    begin(name, clip, clip ? double(part) * clip->length : 0);
}

bool Animator::ended() const { return !clip_ || (!clip_->loop && time_ >= clip_->length); }

float Animator::passed() const {
    if (!clip_ || clip_->length <= 0) return 1;
    double part = time_ / clip_->length;
    // In a loop of 0.8 s, 1.7 s is 2.125 lengths, which gives 0.125. Without a loop the result
    // stays at 1 after the end.
    return float(clip_->loop ? part - std::floor(part) : std::min(part, 1.));
}

void Animator::begin(const std::string& name, const AnimationClip* clip, double seconds) {
    state = name;
    clip_ = clip;
    time_ = seconds;
    // raiseEvents() skips what is at or before this time. A start at 0 needs -1, or an event at 0
    // would be lost; a start at 0.4 s counts earlier events as raised.
    raisedUntil_ = seconds > 0 ? seconds : -1;
    blended_ = 0;
    still_ = false;
    begun_++;

    for (Joint& joint : joints_) {
        joint.used = false;
        joint.text = nullptr;
        // The blend starts from the present value, which may itself be halfway through an earlier
        // blend, so nothing jumps.
        if (joint.owner && joint.value) joint.from = *joint.value;
    }
    used_.clear();
    events_.clear();
    if (clip) {
        for (const Track& track : clip->tracks) {
            // A missing part still gets its -1, because pose() uses the same index for used_ and
            // the clip's tracks. Indices are stored since jointOf() may grow joints_ and move its
            // elements.
            used_.push_back(jointOf(track.part, track.property));
            if (used_.back() >= 0) joints_[size_t(used_.back())].used = true;
        }
        for (const auto& event : clip->events) {
            Action& action = events_.emplace_back();
            guard("'" + pathOf(*this) + "', event of '" + name + "'",
                  [&] { read(Data(event.call), action, {.from = &object()}); });
        }
    }
    pose();
}

void Animator::step(float seconds) {
    if (still_) return;
    time_ += double(seconds) * speed;
    blended_ += seconds;
    unsigned begun = begun_;
    pose();
    if (begun == begun_ && !events_.empty()) raiseEvents();
    if (begun != begun_) return;
    // The time beyond the end is carried over: at 0.32 s in a clip of 0.3 s, the next one begins
    // at 0.02 s. Without a next state the animator rests once the clip has ended and the blend is
    // complete.
    if (ended() && clip_ && !clip_->next.empty())
        begin(clip_->next, find(clip_->next), time_ - clip_->length);
    else
        still_ = ended() && blended_ >= blend;
}

void Animator::raiseEvents() {
    // Raises the events after `from`, up to and including `to`, in each loop touched. With a
    // length of 0.8, an event at 0.4 and a step from 0.7 to 1.3, loop 0 gives 0.4, which is past,
    // and loop 1 gives 1.2, which is raised.
    double from = std::exchange(raisedUntil_, time_), to = time_, length = clip_->length;
    const AnimationClip* clip = clip_;
    unsigned begun = begun_;
    for (double loop = clip->loop ? std::max(0., std::floor(from / length)) : 0; loop * length <= to; loop++) {
        for (size_t i = 0; i < clip->events.size(); i++) {
            double at = loop * length + clip->events[i].at;
            if (at <= from || at > to) continue;
            events_[i]();
            // The action began another state, so events_ now belongs to that one.
            if (begun != begun_) return;
        }
        if (!clip->loop) return;
    }
}

// ---- the pose

void Animator::Joint::set(float now) const {
    if (value)
        *value = now;
    else
        object->setActive(now > .5f);
}

void Animator::Joint::set(const std::string& now) const {
    if (picture) {
        auto* component = const_cast<Component*>(static_cast<const Component*>(owner.get()));
        picture->codec->read(Data(now), picture->in(component), {});
        return;
    }
    Object* top = object;
    for (int i = 0; i < top->childCount(); i++) top->child(i).setActive(top->child(i).id() == now);
}

int Animator::jointOf(const std::string& part, Animated property) {
    Object* object = findPart(this->object(), part);
    if (!object) return -1;
    // A joint is reused so that its rest value stays the one from before any clip moved it. One
    // whose owner is gone is passed over and bound afresh.
    for (size_t i = 0; i < joints_.size(); i++)
        if (joints_[i].object == object && joints_[i].property == property && joints_[i].owner) return int(i);

    Joint joint;
    joint.part = part;
    joint.property = property;
    joint.owner = joint.object = object;
    // Images, texts and groups use the same names for these fields.
    auto field = [&](const char* name, const AnyCodec* codec) -> void* {
        for (const auto& component : object->components()) {
            const Field* found = component->fields().find(name);
            if (!found || (codec && found->codec != codec)) continue;
            // The pointer leads into this component, so its life is what must be checked before
            // writing, not that of the object.
            joint.owner = component.get();
            joint.picture = codec ? nullptr : found;
            return found->in(component.get());
        }
        return nullptr;
    };
    auto colour = [&](float Colour::* channel) -> float* {
        void* found = field("colour", &anyCodec<Colour>);
        return found ? &(static_cast<Colour*>(found)->*channel) : nullptr;
    };
    switch (property) {
        case Animated::X:
            joint.value = &object->position.x;
            break;
        case Animated::Y:
            joint.value = &object->position.y;
            break;
        case Animated::Turn:
            joint.value = &object->rotation;
            break;
        case Animated::ScaleX:
            joint.value = &object->scale.x;
            break;
        case Animated::ScaleY:
            joint.value = &object->scale.y;
            break;
        case Animated::Red:
            joint.value = colour(&Colour::r);
            break;
        case Animated::Green:
            joint.value = colour(&Colour::g);
            break;
        case Animated::Blue:
            joint.value = colour(&Colour::b);
            break;
        case Animated::Alpha:
            joint.value = static_cast<float*>(field("alpha", &anyCodec<float>));
            // A field of its own for alpha takes precedence over the fourth channel of the colour.
            if (!joint.value) joint.value = colour(&Colour::a);
            break;
        case Animated::Shown:
            joint.rest = object->active();
            break;
        case Animated::Child:
            for (Object* inner : object->children())
                if (inner->active() && joint.restText.empty()) joint.restText = inner->id();
            break;
        case Animated::Picture:
            // The rest picture is kept as text because Joint::set() reads it back through the same
            // codec.
            if (void* found = field("picture", nullptr))
                joint.restText = joint.picture->codec->write(found, Enums::AsNames).asText();
            else
                return -1;
            break;
    }
    if (joint.value)
        joint.rest = joint.from = *joint.value;
    else if (property < Animated::Shown)
        return -1;
    joints_.push_back(std::move(joint));
    return int(joints_.size()) - 1;
}

void Animator::pose() {
    // With a blend of 0.2 s, 0.05 s after the start gives 0.25. A blend of 0 gives the new pose at
    // once.
    float melted = blend > 0 ? std::min(blended_ / blend, 1.f) : 1;
    unsigned begun = begun_;
    // Switching an object calls its components, and these may begin another state here.
    for (size_t i = 0; i < joints_.size() && begun == begun_; i++) {
        Joint& joint = joints_[i];
        if (!joint.moved || joint.used || !joint.owner) continue;
        // Once the blend is over the joint is at rest and no longer written, so other code may
        // change the value. This is stored before set(), which may begin another state, grow
        // joints_ and leave `joint` dangling.
        joint.moved = melted < 1;
        if (joint.value)
            *joint.value = lerp(joint.from, joint.rest, melted);
        else if (joint.property == Animated::Shown)
            joint.set(joint.rest);
        else
            joint.set(std::string(joint.restText));
    }
    if (!clip_) return;
    ClipTime now{passed(), time_, clip_->loop};
    for (size_t i = 0; i < used_.size() && begun == begun_; i++) {
        if (used_[i] < 0) continue;
        Joint& joint = joints_[size_t(used_[i])];
        if (!joint.owner) continue;
        const Track& track = clip_->tracks[i];
        joint.moved = true;
        if (!track.texts.empty()) {
            const std::string& text = track.text(now);
            // Compares addresses: the text changes only when another key is reached, so the switch
            // is not repeated every frame. begin() clears the pointer, which makes a new state
            // apply its first key.
            if (std::exchange(joint.text, &text) != &text) joint.set(text);
            continue;
        }
        float value = track.value(now);
        if (joint.value) {
            // A rest position of 3 and a key of 0.1 give 3.1; a rest scale of 2 and a key of 1.2
            // give 2.4.
            value = isAdded(joint.property) ? joint.rest + value : joint.rest * value;
            *joint.value = melted < 1 ? lerp(joint.from, value, melted) : value;
        } else {
            joint.set(value);
        }
    }
}

// ---- life cycle

void Animator::onWake() {
    // A state begun before waking is kept.
    if (begun_ || state.empty()) return;
    if (time_ > 0)
        begin(state, find(state), time_);  // a copy goes on where the original was
    else
        playFrom(state, 0);
}

void Animator::onEnable() { engine::state<Animators>().all_.push_back(this); }

void Animator::onDisable() {
    // Leaves a gap instead of erasing, since this may happen while Animators::step() walks the
    // list by index.
    std::ranges::replace(engine::state<Animators>().all_, this, static_cast<Animator*>(nullptr));
}

void Animator::onCopy(const Component& original) {
    const auto& from = static_cast<const Animator&>(original);
    time_ = from.time_;
    for (const Joint& joint : from.joints_) {
        // jointOf() takes the copy's present values as rest values, but they may come from the
        // middle of a clip. The original's rest values replace them below.
        int copied = jointOf(joint.part, joint.property);
        if (copied < 0) continue;
        Joint& own = joints_[size_t(copied)];
        own.rest = joint.rest;
        own.restText = joint.restText;
        own.moved = joint.moved;
    }
}

void Animators::step(float gameSeconds, float realSeconds) {
    // The count is taken first, so animators that are enabled during the loop wait for the next
    // step.
    for (size_t i = 0, count = all_.size(); i < count; i++)
        if (Animator* animator = all_[i]) animator->step(animator->realTime ? realSeconds : gameSeconds);
    std::erase(all_, nullptr);
}

}  // namespace engine
