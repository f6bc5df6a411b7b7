// A state machine with named states. Game logic reads and sets the state, whether or not a clip animates it.
#pragma once
#include <string>
#include <vector>

#include "engine/motion/animation.h"
#include "engine/scene/action.h"
#include "engine/scene/component.h"

namespace engine {

/// <Animator animation="fryer" state="Idle"/>. It keeps its state and pose while it is disabled.
class Animator : public Component {
    COMPONENT(Animator, animation, state, open, speed, realTime, blend)
    ACTIONS(play)

public:
    std::shared_ptr<const Animation> animation;  // its clips
    bool open = false;                           // true: it also accepts states that have no clip
    float speed = 1;
    bool realTime = false;
    float blend = 0;  // seconds of cross-fade between two states

    /// Enters a state at once. If it is already playing it continues; if it has ended it restarts. An unknown name is
    /// reported and changes nothing.
    void play(const std::string& name);
    void playFrom(const std::string& name, float part);  // `part` is a fraction of the clip's length

    const std::string& playing() const { return state; }
    bool is(std::string_view name) const { return state == name; }
    bool ended() const;                         // never true for a loop
    float passed() const;                       // the fraction of the clip that has played
    float length(std::string_view name) const;  // of a clip in seconds; 0 when there is none

    void onWake() override;
    void onEnable() override;
    void onDisable() override;
    void onCopy(const Component&) override;

private:
    friend class Animators;
    /// Binds one property of a part, and remembers its rest value.
    struct Joint {
        std::string part;
        Animated property = Animated::X;
        Ref<const Mortal> owner;  // of the value: the object or a component of it
        Object* object = nullptr;
        float* value = nullptr;  // null for properties that are not numbers
        const Field* picture = nullptr;
        float rest = 0, from = 0;
        std::string restText;
        const std::string* text = nullptr;  // set by the current clip
        bool used = false, moved = false;   // by the current clip; by any clip since it was at rest

        void set(float) const;
        void set(const std::string&) const;
    };
    const AnimationClip* find(std::string_view name) const;
    void begin(const std::string& name, const AnimationClip*, double seconds);
    int jointOf(const std::string& part, Animated property);  // -1 when there is no such part
    void step(float seconds);
    void raiseEvents();
    void pose();

    std::string state;
    const AnimationClip* clip_ = nullptr;
    double time_ = 0, raisedUntil_ = -1;  // events have been raised up to raisedUntil_
    float blended_ = 0;                   // seconds since the state began
    bool still_ = true;                   // nothing moves until the next state
    unsigned begun_ = 0;                  // counts state changes, to detect one made by a callback
    std::vector<Joint> joints_;
    std::vector<int> used_;  // the joint of each of the clip's tracks
    std::vector<Action> events_;
};

/// Steps all enabled animators.
class Animators {
public:
    void step(float gameSeconds, float realSeconds);

private:
    friend class Animator;
    std::vector<Animator*> all_;  // null where one was removed
};

}  // namespace engine
