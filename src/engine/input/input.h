// Touches, keys and typed text of a frame, and the way from a finger to what it presses.
#pragma once
#include <string>
#include <vector>

#include "engine/base/holds.h"
#include "engine/base/math.h"
#include "engine/scene/object.h"

namespace engine {

class TouchHandler;

struct Touch {
    int finger = 0;                          // the mouse is finger 0
    Vec2 position{};                         // in the world, like all places here
    Vec2 start{};                            // where it was pressed
    Vec2 moved{};                            // in this frame
    bool pressed = false, released = false;  // in this frame
    bool inside = true;                      // over the thing that is told
    bool dragging = false;                   // it has left its start for good: no tap any more
    bool covered = false;                    // something of the interface lies there
    Ref<TouchHandler> holder{}, beneath{};   // whom it presses: in the interface and in the world
};

/// A component that can be pressed. The topmost thing under the finger is asked, then its parents, until one takes the
/// touch. Things of the world are asked even when the interface covers them; most then refuse. Its draw() tells where
/// it feels touches, see Drawing::hear.
class TouchHandler {
public:
    virtual ~TouchHandler() = default;
    virtual Box touchArea() const = 0;  // in the object's own coordinates
    virtual bool takes(const Touch& touch) const { return !touch.covered; }
    virtual bool canBeTouched() const { return true; }  // false: takes touches and does nothing

    virtual void onPress(const Touch&) {}
    virtual void onMove(const Touch&) {}
    virtual void onRelease(const Touch&) {}
    virtual void onCancel() {}  // instead of the release
    /// Asked when the finger begins to drag. What says yes takes the touch over from its inner things.
    virtual bool drags(const Touch&) const { return false; }
};

class Input {
public:
    // Told by the window or a script; felt at the next step.
    void press(int finger, Vec2 position);
    void move(int finger, Vec2 position);
    void release(int finger);
    void key(std::string name);  // "back", "enter", "left"
    void type(std::string_view text);

    /// The input phase of a frame.
    void step();

    // What happened in this frame.
    const std::vector<Touch>& touches() const { return touches_; }
    bool pressed() const;  // did any finger go down?
    bool pressed(std::string_view key) const;
    const std::string& typed() const { return typed_; }

    Holds locks;             // while held, the interface feels no touch
    bool multiTouch = true;  // else one finger at a time

private:
    enum class Kind { Press, Move, Release };
    struct Event {
        Kind kind;
        int finger;
        Vec2 position;
    };
    Touch* find(int finger);
    void began(int finger, Vec2);
    void moved(Touch&, Vec2);
    void ended(Touch&);

    std::vector<Event> events_;
    std::vector<std::string> nextKeys_, keys_;
    std::string nextTyped_, typed_;
    std::vector<Touch> touches_;
};

/// Where to tap an object, and what would keep the tap from it now: "covered by Popup/Veil", "input is locked by ...".
struct Aim {
    Vec2 point;
    std::string problem;  // empty: the tap arrives
};
Aim aimAt(Object&);

}  // namespace engine
