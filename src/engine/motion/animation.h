// How the states of an animator look, read from assets/animations/NAME.xml:
//
//     <animation>
//         <clip name="Frying" length="0.8" loop="true">
//             <part id="Flame" scale="1 1.2 1" shown="true"/>
//             <part id="Food" y="0 0.1 0" turn="0 5 0 -5 0"/>
//             <event at="0.4" call="Sizzle.play"/>
//         </clip>
//         <clip name="Burn" length="0.3" next="Idle"> ...
//
// Each list holds the keys of one property, spread evenly over the clip unless `times` says when, in seconds. They are
// told from how the part stands at rest, so that one clip fits figures of different build; what a figure lacks is
// left out. What a clip doesn't mention goes back to rest.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/motion/ease.h"

namespace engine {

ENUM(Animated, X, Y, Turn, ScaleX, ScaleY, Red, Green, Blue, Alpha, Shown, Child, Picture)

/// Where a clip stands.
struct Moment {
    float part;      // of its length, in this round
    double seconds;  // of all rounds
    bool loop;
};

/// One property of one part over time.
struct Track {
    std::string part;  // the id of an object anywhere below the animator's; none: the animator's own
    Animated property;
    std::vector<float> values;
    std::vector<std::string> texts;  // instead, for Child (the only one of its children that is shown) and Picture
    std::vector<float> times;        // none: evenly spread
    Ease ease;                       // from each key to the next

    float value(const Moment&) const;
    const std::string& text(const Moment&) const;

private:
    std::pair<size_t, float> keyAt(size_t keys, const Moment&) const;  // and the part of the way to the next
};

struct AnimationClip {
    struct Event {
        float at = 0;      // seconds
        std::string call;  // an Action, seen from the animator's object
        RECORD(Event, at, call)
    };

    std::string name;
    float length = 0;
    bool loop = false;
    std::string next;  // the state that follows by itself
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

/// Read once in a run.
std::shared_ptr<const Animation> animation(const std::string& name);

template <>
struct Codec<std::shared_ptr<const Animation>> {  // its name
    static void read(const Data&, std::shared_ptr<const Animation>&, const Reading&);
    static Data write(const std::shared_ptr<const Animation>&, Enums);
};

}  // namespace engine
