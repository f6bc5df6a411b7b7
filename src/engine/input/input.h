// Collects the touches, keys and typed text of a frame, and dispatches each touch to its handler.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "engine/base/holds.h"
#include "engine/base/math.h"
#include "engine/scene/object.h"

namespace engine {

class TouchHandler;

struct Touch {
    int finger = 0;                          // the mouse is finger 0
    Vec2 position{};                         // in world coordinates, like all positions here
    Vec2 start{};                            // where it was pressed
    Vec2 moved{};                            // in this frame
    bool pressed = false, released = false;  // in this frame
    bool inside = true;                      // the finger is over the handler being called
    bool dragging = false;                   // it has moved too far from its start to be a tap
    bool covered = false;                    // an interface element is under the finger
    bool refused = false;                    // its holder can take no tap now, or could take none when it was pressed
    std::string entry{};                     // the holder's, when it was pressed: see entryOf
    Ref<TouchHandler> holder{}, beneath{};   // its handlers in the interface and in the world
};

/// A component that receives touches. The topmost object under the finger is asked first, then its parents, until a
/// handler takes the touch. Handlers in the world are asked even when the interface covers them; most then refuse.
/// A handler declares where it can be touched by calling Drawing::addHitArea in its draw().
class TouchHandler {
public:
    virtual ~TouchHandler() = default;
    virtual Box touchArea() const = 0;  // in the object's own coordinates
    virtual bool takes(const Touch& touch) const { return !touch.covered; }
    virtual bool canBeTouched() const { return true; }  // false: it blocks touches but ignores them

    virtual void onPress(const Touch&) {}
    virtual void onMove(const Touch&) {}
    virtual void onRelease(const Touch&) {}
    virtual void onCancel() {}  // called instead of onRelease when it loses the touch
    /// Called when a drag begins. A handler that returns true takes the touch away from its children.
    virtual bool drags(const Touch&) const { return false; }
    /// Returns whether it used the wheel's movement. If not, the handlers of its parents are asked.
    virtual bool onWheel(Vec2 /*notches*/) { return false; }
    virtual bool scrolls() const { return false; }  // true: it moves what is inside, and a tap on it does nothing
};

/// Returns the first running handler that is wanted, on this object or on those around it.
TouchHandler* firstUpwards(Object* from, const std::function<bool(TouchHandler&)>& wanted);

/// An element whose content moves without the player, such as a list of requests that others send and withdraw.
class MovingContent {
public:
    virtual ~MovingContent() = default;
    /// Returns whether something else was at this point a moment ago. Nobody means to tap what has just come there.
    virtual bool hasJustChanged(Vec2 position) const = 0;
    /// Names what this part of the content shows now, such as the player in a row.
    virtual std::string entryOf(const Object& part) const = 0;
};

/// Returns the entry of the MovingContent around the object, or nothing outside of one. Whatever the player does to an
/// entry must not reach another that has taken its place meanwhile, so compare it before you act. A tap does so itself.
std::string entryOf(const Object&);

class Input {
public:
    // The window or a script queues these events; the next step() handles them.
    void press(int finger, Vec2 position);
    void move(int finger, Vec2 position);
    void release(int finger);
    void wheel(Vec2 position, Vec2 notches);  // positive notches scroll to the right and up
    void key(std::string name);               // "back", "enter", "left"
    void type(std::string_view text);

    /// Runs the input phase of a frame.
    void step();

    // What happened in this frame.
    const std::vector<Touch>& touches() const { return touches_; }
    bool pressed() const;  // did any finger go down?
    bool pressed(std::string_view key) const;
    const std::string& typed() const { return typed_; }

    /// When a tap last didn't count because something else had just come under the finger, in real time.
    double refusedAt() const { return refusedAt_; }

    Holds locks;             // while held, the interface ignores touches and the wheel
    bool multiTouch = true;  // false: one finger at a time

private:
    enum class Kind { Press, Move, Release, Wheel };
    struct Event {
        Kind kind;
        int finger;
        Vec2 position;
        Vec2 notches{};
    };
    Touch* find(int finger);
    void began(int finger, Vec2);
    void moved(Touch&, Vec2);
    void ended(Touch&);
    void wheelTurned(Vec2 position, Vec2 notches) const;

    std::vector<Event> events_;
    std::vector<std::string> nextKeys_, keys_;
    std::string nextTyped_, typed_;
    std::vector<Touch> touches_;
    double refusedAt_ = -1e9;
};

/// Where to tap an object, and what would block that tap now: "covered by Popup/Veil", "input is locked by ...".
struct Aim {
    Vec2 point;
    std::string problem;  // empty when nothing blocks the tap
};
Aim aimAt(Object&);

}  // namespace engine
