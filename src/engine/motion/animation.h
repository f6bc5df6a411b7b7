// The clips of an Animator, read from assets/animations/NAME.xml:
//
//     <animation>
//         <clip name="Frying" length="0.8" loop="true">
//             <part id="Flame" scale="1 1.2 1" shown="true"/>
//             <part id="Food" y="0 0.1 0" turn="0 5 0 -5 0"/>
//             <event at="0.4" call="Sizzle.play"/>
//         </clip>
//         <clip name="Burn" length="0.3" next="Idle"> ...
//
// Each list holds the keys of one property, spread evenly over the clip unless `times` says when, in seconds. Keyframes
// are relative to the rest pose, so one clip fits figures of different build. Parts that a figure lacks are skipped.
// Properties that a clip does not animate return to the rest pose.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/motion/ease.h"

namespace engine {

ENUM(Animated, X, Y, Turn, ScaleX, ScaleY, Red, Green, Blue, Alpha, Shown, Child, Picture)

/// A playback position in a clip.
struct ClipTime {
    float part;      // the fraction of the clip's length, within the current loop
    double seconds;  // since the start, over all loops
    bool loop;
};

/// One property of one part over time.
struct Track {
    std::string part;  // the id of an object anywhere below the animator's; empty: the animator's own object
    Animated property;
    std::vector<float> values;
    std::vector<std::string> texts;  // replaces `values` for Child (the one child to show) and Picture
    std::vector<float> times;        // empty: keys are evenly spaced
    Ease ease;                       // from each key to the next

    float value(const ClipTime&) const;
    const std::string& text(const ClipTime&) const;

private:
    std::pair<size_t, float> keyAt(size_t keys, const ClipTime&) const;  // the key, and the fraction towards the next
};

struct AnimationClip {
    struct Event {
        float at = 0;      // seconds
        std::string call;  // an Action, with paths relative to the animator's object
        RECORD(Event, at, call)
    };

    std::string name;
    float length = 0;
    bool loop = false;
    std::string next;  // the state to enter when this clip ends
    std::vector<Track> tracks;
    std::vector<Event> events;
};

class Animation {
public:
    Animation(std::string name, const Data&);

    const std::string name;
    const AnimationClip* find(std::string_view name) const;
    std::vector<std::string> names() const;

private:
    std::vector<AnimationClip> clips_;
};

/// Loads an animation, or returns it from the cache.
std::shared_ptr<const Animation> animation(const std::string& name);

template <>
struct Codec<std::shared_ptr<const Animation>> {  // serialised as its name
    static void read(const Data&, std::shared_ptr<const Animation>&, const Reading&);
    static Data write(const std::shared_ptr<const Animation>&, Enums);
};

}  // namespace engine
