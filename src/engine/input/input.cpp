/*
 * Queues input events and replays them once a frame in step(), where each touch becomes an entry
 * in a list that lives from press until the step after its release. A press searches for the
 * handlers under the finger, one in the interface and one in the world, and later moves and the
 * release go to these same handlers, unless a drag hands the touch to a handler further up. Taps
 * that would reach something that has just appeared are dropped or cancelled. aimAt runs the same
 * search and the same checks without touching anything, to tell beforehand whether a tap would
 * arrive.
 */
#include "engine/input/input.h"

#include <algorithm>

#include "engine/base/guard.h"
#include "engine/input/recent_buttons.h"
#include "engine/scene/frame_rate.h"
#include "engine/scene/game.h"
#include "engine/view/camera.h"
#include "engine/view/canvas.h"
#include "engine/view/touch_search.h"

namespace engine {

namespace {
constexpr float DragBegins = 20;  // reference pixels
constexpr double Attention = 5;   // seconds for which the player watches what a touch or a key has done

struct Targets {
    TouchHandler *holder = nullptr, *beneath = nullptr;
    Object* top = nullptr;  // of the interface
};

// A component that isn't running counts as no handler at all, so the searches pass over it and go
// on to the next.
TouchHandler* handlerOf(const Component& component) {
    return component.running() ? dynamic_cast<TouchHandler*>(const_cast<Component*>(&component)) : nullptr;
}

// Only the first hit in a canvas decides the interface's side: its object becomes `top` even if no
// handler around it takes the touch, and further canvas hits are skipped. World hits are still
// asked after that, now with `covered` set, until one takes the touch. The touch is a copy, so the
// caller's `covered` stays as it was.
Targets targetsOf(Touch touch) {
    touch.covered = false;
    Targets found;
    for (const TouchSearch::Hit& hit : TouchSearch::at(touch.position)) {
        if (hit.inCanvas) {
            if (touch.covered) continue;
            found.top = &hit.component->object();
            found.holder = firstUpwards(found.top, [&](TouchHandler& handler) { return handler.takes(touch); });
            touch.covered = true;
        } else if (TouchHandler* handler = handlerOf(*hit.component); handler && handler->takes(touch)) {
            found.beneath = handler;
            break;
        }
    }
    return found;
}

Object& objectOf(TouchHandler& handler) { return dynamic_cast<Component&>(handler).object(); }

bool isOver(TouchHandler& handler, const Touch& touch) {
    if (handler.touchArea().contains(objectOf(handler).world().inverse(touch.position))) return true;
    Targets now = targetsOf(touch);  // the finger may be over a child that sticks out
    return now.holder == &handler || now.beneath == &handler;
}

/// The last tap on an element of the interface.
struct LastTap {
    Ref<TouchHandler> handler;  // null as soon as it was switched off, because it may then stand for something else
    Vec2 position;
    // So far in the past that the first press of a game can't count as the second half of a double
    // tap.
    double time = -1e9;  // real time
};

/// Returns whether the touch is the second half of a double tap, but would reach another element than the first: a
/// button that has just appeared under the finger, or the row behind one that has gone. Nobody means to tap that.
bool followsTap(TouchHandler& handler, Vec2 position) {
    constexpr double DoubleTap = .3;
    constexpr float SamePlace = 60;  // reference pixels
    const auto& last = state<LastTap>();
    // A handler that has become null counts as another element, so a button that vanished through
    // its own tap still guards the place where it was. The length of `right` turns reference
    // pixels into world units: at .01, the 60 pixels are .6 units.
    return gameClock().realTime - last.time < DoubleTap && !(last.handler == &handler) &&
           (position - last.position).length() < SamePlace * viewTransform().right.length();
}

bool hasJustCome(TouchHandler& handler, Vec2 position) {
    const auto* content = objectOf(handler).getInParents<MovingContent>();
    return (content && content->hasJustChanged(position)) || state<RecentButtons>().hasReplaced(handler, position);
}

/// Calls the handler unless it was destroyed or disabled.
template <class Call>
void notify(const Ref<TouchHandler>& handler, Call&& call) {
    if (!handler) return;
    auto& component = dynamic_cast<Component&>(*handler);
    if (component.running()) guard(component.type().name + " of " + pathOf(component), [&] { call(*handler); });
}
}  // namespace

// Goes through the components of one object in their order before it climbs to the parent, so the
// nearest wanted handler wins. A null `from` gives null.
TouchHandler* firstUpwards(Object* from, const std::function<bool(TouchHandler&)>& wanted) {
    for (Object* object = from; object; object = object->parent())
        for (const auto& component : object->components())
            if (TouchHandler* handler = handlerOf(*component); handler && wanted(*handler)) return handler;
    return nullptr;
}

std::string entryOf(const Object& object) {
    const auto* content = object.getInParents<MovingContent>();
    // Outside of moving content the entry is empty both at the press and at the release, so the
    // comparison in ended() finds no change.
    return content ? content->entryOf(object) : "";
}

void Input::press(int finger, Vec2 position) { events_.push_back({Kind::Press, finger, position}); }
void Input::move(int finger, Vec2 position) { events_.push_back({Kind::Move, finger, position}); }
void Input::release(int finger) { events_.push_back({Kind::Release, finger, {}}); }
void Input::wheel(Vec2 position, Vec2 notches) { events_.push_back({Kind::Wheel, 0, position, notches}); }
void Input::key(std::string name) { nextKeys_.push_back(std::move(name)); }
void Input::type(std::string_view text) { nextTyped_ += text; }

bool Input::pressed() const { return std::ranges::any_of(touches_, &Touch::pressed); }
bool Input::pressed(std::string_view key) const { return std::ranges::find(keys_, key) != keys_.end(); }

Touch* Input::find(int finger) {
    // A finger that lifts and presses again within one frame has two touches in the list; skipping
    // the released one finds the current one.
    for (Touch& touch : touches_)
        if (touch.finger == finger && !touch.released) return &touch;
    return nullptr;
}

void Input::step() {
    state<RecentButtons>().update();
    if (!events_.empty() || !nextKeys_.empty() || !nextTyped_.empty()) keepFullFrameRate(Attention);
    // Swapping the queues makes keys and text last for exactly one step. What a handler queues
    // during this step waits for the next one.
    keys_ = std::exchange(nextKeys_, {});
    typed_ = std::exchange(nextTyped_, {});
    if (!keys_.empty()) state<RecentButtons>().forget();
    // Touches released in the last step were kept until now, so that the rest of that frame could
    // still see them in touches().
    std::erase_if(touches_, &Touch::released);
    if (auto& tapped = state<LastTap>().handler; tapped && !dynamic_cast<Component&>(*tapped).running())
        tapped = nullptr;
    for (Touch& touch : touches_) {
        touch.pressed = false;
        touch.moved = {};
    }
    for (const Event& event : std::exchange(events_, {})) {
        Touch* touch = find(event.finger);
        if (event.kind == Kind::Wheel) {
            wheelTurned(event.position, event.notches);
        } else if (event.kind == Kind::Press) {
            // A second press without a release in between ends the old touch first, so its
            // handlers get their onRelease or onCancel.
            if (touch) ended(*touch);
            // With multiTouch off, a second finger gets no entry in the list, so its later moves
            // and its release find no touch and are ignored.
            bool another = !std::ranges::all_of(touches_, &Touch::released);
            if (multiTouch || !another) began(event.finger, event.position);
        } else if (touch) {
            event.kind == Kind::Move ? moved(*touch, event.position) : ended(*touch);
        }
    }
}

void Input::began(int finger, Vec2 position) {
    Touch touch{.finger = finger, .position = position, .start = position, .pressed = true};
    Targets targets = targetsOf(touch);
    touch.covered = targets.top;
    const bool isSecondHalf = targets.holder && followsTap(*targets.holder, position);
    // The touch isn't even listed, and no tap is recorded for it. The time therefore still runs
    // from the first tap, and repeated tapping doesn't prolong it.
    if (isSecondHalf && !targets.beneath) return;
    // A lock stops the interface only: the touch gets no holder, but the handler in the world
    // still receives it.
    if (!locks.held() && !isSecondHalf) touch.holder = targets.holder;
    touch.beneath = targets.beneath;
    if (touch.holder) {
        // Decided at the press, because by the release the change may be too long ago to notice.
        // The holder still gets onPress now, and onCancel at the end.
        touch.refused = hasJustCome(*touch.holder, position);
        touch.entry = entryOf(objectOf(*touch.holder));
    }
    touches_.push_back(touch);
    for (const auto& handler : {touch.holder, touch.beneath}) notify(handler, [&](auto& it) { it.onPress(touch); });
}

void Input::moved(Touch& now, Vec2 position) {
    // Adds up, since one frame can bring several moves: from 0 to 3 and then to 5 gives 5.
    now.moved += position - now.position;
    now.position = position;
    if (!now.dragging && (position - now.start).length() > DragBegins * viewTransform().right.length()) {
        now.dragging = true;
        if (now.holder) {
            TouchHandler* taker = firstUpwards(&objectOf(*now.holder), [&](auto& it) { return it.drags(now); });
            // A drag that a handler wants isn't a tap on the entry below, so the refusal from the
            // press no longer applies. Without a taker it stays, and the release becomes onCancel.
            if (taker) now.refused = false;
            if (taker && now.holder != taker) {
                // The old holder must hear that it lost the touch before the new one is pressed,
                // as it will get no onRelease.
                notify(now.holder, [](auto& it) { it.onCancel(); });
                now.holder = taker;
                notify(now.holder, [&](auto& it) { it.onPress(now); });
            }
        }
    }
    Touch touch = now;  // the listeners may change the list
    for (const auto& handler : {touch.holder, touch.beneath})
        notify(handler, [&](auto& it) {
            touch.inside = isOver(it, touch);
            it.onMove(touch);
        });
}

void Input::ended(Touch& now) {
    now.released = true;
    const bool isTap = now.holder && !now.dragging;
    // The entry matters for taps only: a list that scrolls under a drag may well show another one
    // by now.
    const bool isForAnother = now.holder && (now.refused || (isTap && entryOf(objectOf(*now.holder)) != now.entry));
    // A tap stopped by a lock alone resets this time, just as a good tap does. Drags leave it
    // unchanged.
    if (isTap) refusedAt_ = isForAnother ? gameClock().realTime : -1e9;
    // The lock is checked again here, so one that was set while the finger was down turns the
    // release into a cancel.
    now.refused = now.holder && (locks.held() || isForAnother);
    Touch touch = now;
    // Recorded before the handlers run, and for refused taps too.
    if (isTap) state<LastTap>() = {touch.holder, touch.position, gameClock().realTime};
    for (const auto& handler : {touch.holder, touch.beneath})
        notify(handler, [&](auto& it) {
            if (handler == touch.holder && touch.refused) return it.onCancel();
            touch.inside = isOver(it, touch);
            if (!it.scrolls()) state<RecentButtons>().forget();
            it.onRelease(touch);
        });
}

void Input::wheelTurned(Vec2 position, Vec2 notches) const {
    if (locks.held()) return;
    // The search starts at the topmost object, so a veil keeps the wheel from the lists beneath it.
    firstUpwards(targetsOf({.position = position, .start = position}).top, [&](TouchHandler& handler) {
        // Stays false if notify skips the handler, so the search goes on to its parents.
        bool used = false;
        notify(&handler, [&](auto& it) { used = it.onWheel(notches); });
        return used;
    });
}

// ---- aiming

namespace {
std::string ownerOf(const Holds& holds) {
    for (const Mortal* owner : holds.owners()) {
        if (auto* component = dynamic_cast<const Component*>(owner))
            return component->type().name + " of " + pathOf(*component);
        if (auto* object = dynamic_cast<const Object*>(owner)) return object->path();
    }
    return "the game";
}

/// Returns the handler for a tap on this object: its own, a descendant's or an ancestor's.
TouchHandler* listenerOf(Object& object) {
    if (auto* handler = object.getInChildren<TouchHandler>()) return handler;
    return object.getInParents<TouchHandler>();
}

struct Obstacle {
    std::string problem;  // empty when there is none
    const Object* cover = nullptr;
};

Obstacle obstacle(TouchHandler& wanted, Vec2 point) {
    // The view's box is centred on the origin: a size of 1920 by 1080 reaches from -960 to 960 and
    // from -540 to 540.
    Vec2 view = state<View>().size * .5f;
    if (!Box{-view, view}.contains(viewTransform().inverse(point))) return {"off the screen"};
    Targets targets = targetsOf({.position = point, .start = point});
    // Comes before the lock and the tap checks, because began() lets touches through to the world
    // in spite of both.
    if (targets.beneath == &wanted) return {};
    if (targets.holder == &wanted) {
        const Holds& locks = state<Input>().locks;
        return {locks.held()                 ? "input is locked by " + ownerOf(locks)
                : followsTap(wanted, point)  ? "tapped too soon after another element"
                : hasJustCome(wanted, point) ? "something else was there a moment ago"
                                             : ""};
    }
    // Only a cover from the interface is passed on as an object, so only such a cover can end the
    // search in aimAt early.
    if (targets.top) return {"covered by " + targets.top->path(), targets.top};
    if (targets.beneath) return {"covered by " + objectOf(*targets.beneath).path()};
    return {"not touchable there"};
}

/// Returns whether a veil lies over the whole area. Then there is no point in trying others.
bool isVeiled(const Box& area, const Transform& transform, const Object* cover) {
    // A clip may cut off part of the cover, so its box wouldn't prove that the whole area is
    // hidden.
    if (!cover || cover->getInParents<Clip>()) return false;
    const auto covers = [&](Vec2 corner) {
        return cover->box().contains(cover->world().inverse(transform(area.at(corner))));
    };
    return covers({0, 0}) && covers({1, 0}) && covers({0, 1}) && covers({1, 1});
}
}  // namespace

Aim aimAt(Object& object) {
    Aim aim{object.worldPosition(), {}};
    if (!object.activeInTree()) {
        // Climbs to the nearest object that is switched off itself, since that is the one to
        // switch on.
        const Object* off = &object;
        while (off->active() && off->parent()) off = off->parent();
        aim.problem = off == &object ? "switched off" : "switched off with " + off->path();
        return aim;
    }
    TouchHandler* wanted = listenerOf(object);
    if (!wanted) {
        aim.problem = "nothing there can be touched";
        return aim;
    }
    // When the listener sits further up, its centre may belong to another part, so aim within the
    // object's own box. An object without a size falls back on the listener's touch area.
    bool isPart = object.box().size() != Vec2{} && !objectOf(*wanted).isInside(object);
    Box area = isPart ? object.box() : wanted->touchArea();
    Transform transform = isPart ? object.world() : objectOf(*wanted).world();
    aim.point = transform(area.centre());
    if (!wanted->canBeTouched()) {
        aim.problem = "not interactable";
        return aim;
    }
    const Obstacle atCentre = obstacle(*wanted, aim.point);
    aim.problem = atCentre.problem;
    if (isVeiled(area, transform, atCentre.cover)) return aim;
    // Tries 25 points, row by row from the middle outwards: in a box from 0 to 100, the columns
    // are 50, 30, 70, 10 and 90. This finds a free spot beside something that covers just the
    // centre.
    for (float y : {.5f, .3f, .7f, .1f, .9f})
        for (float x : {.5f, .3f, .7f, .1f, .9f}) {
            if (aim.problem.empty()) return aim;
            Vec2 point = transform(area.at({x, y}));
            if (obstacle(*wanted, point).problem.empty()) return {point, {}};
        }
    // No point was free, so this returns the centre with the problem found there, not that of the
    // last point tried.
    return aim;
}

}  // namespace engine
