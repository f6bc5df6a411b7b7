// A state machine by name. Rules ask for the state and set it, with or without pictures to show it.
#pragma once
#include <string>
#include <vector>

#include "engine/motion/animation.h"
#include "engine/scene/action.h"
#include "engine/scene/component.h"

namespace engine {

/// <Animator animation="fryer" state="Idle"/>. State and pose stay while it or its object is switched off.
class Animator : public Component {
    COMPONENT(Animator, animation, state, open, speed, realTime, blend)
    ACTIONS(play)

public:
    std::shared_ptr<const Animation> animation;  // its clips
    bool open = false;                           // takes any name: one without a clip is only a name
    float speed = 1;
    bool realTime = false;
    float blend = 0;  // seconds in which one pose melts into the next

    /// At once. A state that is still running goes on, one that has ended begins anew. An unknown name is reported and
    /// changes nothing.
    void play(const std::string& name);
    void playFrom(const std::string& name, float part);  // of its length; 1 is its end

    const std::string& playing() const { return state; }
    bool is(std::string_view name) const { return state == name; }
    bool ended() const;                         // never true for a loop
    float passed() const;                       // the part of its length, 0 to 1
    float length(std::string_view name) const;  // of a clip in seconds; 0 when there is none

    void onWake() override;
    void onEnable() override;
    void onDisable() override;
    void onCopy(const Component&) override;

private:
    friend class Animators;
    /// One property of a part, and what it was before the first clip touched it.
    struct Joint {
        std::string part;
        Animated property = Animated::X;
        Ref<const Mortal> owner;  // of the value: the object or a component of it
        Object* object = nullptr;
        float* value = nullptr;  // null for those that are switched or named
        const Field* picture = nullptr;
        float rest = 0, from = 0;
        std::string restText;
        const std::string* text = nullptr;  // that the present clip has set
        bool used = false, moved = false;   // by the present clip, by any since it rested

        void set(float) const;
        void set(const std::string&) const;
    };
    const AnimationClip* find(std::string_view name) const;
    void begin(const std::string& name, const AnimationClip*, double seconds);
    int jointOf(const std::string& part, Animated property);  // -1 when there is no such part
    void step(float seconds);
    void tell();
    void pose();

    std::string state;
    const AnimationClip* clip_ = nullptr;
    double time_ = 0, told_ = -1;  // up to when its events have been told
    float blended_ = 0;            // seconds since the state began
    bool still_ = true;            // nothing moves until the next state
    unsigned begun_ = 0;           // counts states, to notice when a call begins one
    std::vector<Joint> joints_;
    std::vector<int> used_;  // the joint of each of the clip's tracks
    std::vector<Action> events_;
};

/// Those that run.
class Animators {
public:
    void step(float gameSeconds, float realSeconds);

private:
    friend class Animator;
    std::vector<Animator*> all_;  // null where one has left
};

}  // namespace engine
