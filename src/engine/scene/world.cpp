/*
 * Turns changes in the object tree into lifecycle callbacks. treeChanged() works out which objects
 * became live or stopped being so, then wakes, enables or disables their components, and enable()
 * and disable() maintain the lists that start(), update() and lateUpdate() go through. destroy()
 * only marks; sweep() and end() do the deleting. Since a callback may change the tree or these
 * lists, the loops work on weak references or indices and check the state again before each call.
 */
#include "engine/scene/world.h"

#include <stdexcept>

#include "engine/base/guard.h"
#include "engine/scene/game.h"
#include "engine/scene/routine.h"

namespace engine {

namespace {
std::string whose(const Component& component) { return component.type().name + " of '" + pathOf(component) + "'"; }

// Reports an exception and swallows it, so a failing component doesn't keep the others from their
// callbacks.
template <class Callback>
void guarded(const Component& component, Callback&& callback) {
    try {
        callback();
    } catch (const std::exception& error) {
        reportError(whose(component), error.what());
    } catch (...) {
        reportError(whose(component), "unknown exception");
    }
}

template <class Visit>
void eachObject(const Object& top, const Visit& visit) {
    visit(top);
    for (int i = 0; i < top.childCount(); i++) eachObject(top.child(i), visit);
}
}  // namespace

// The roots are set live by hand because treeChanged() makes an object live only under a live
// parent. They have no components that would need a callback.
World::World() : top_(std::make_unique<Object>("")) {
    top_->live_ = true;
    kept_ = &top_->adopt(std::make_unique<Object>("Kept"));
    kept_->live_ = true;
    scene_ = &top_->adopt(std::make_unique<Object>("Scene"));
    scene_->live_ = true;
}

World::~World() { clear(); }

// The destructor calls this too, so a second call finds top_ empty and returns.
void World::clear() {
    if (!top_) return;
    replaceScene("");  // kept objects may still use scene() in onDestroy
    end(*kept_);
    end(*scene_);
    scene_ = kept_ = nullptr;
    top_.reset();
}

// scene_ changes only after end(), so callbacks of the old scene still get their own root from
// scene().
Object& World::replaceScene(const std::string& name) {
    end(*scene_);
    scene_ = &top_->adopt(std::make_unique<Object>(name));
    scene_->live_ = true;
    return *scene_;
}

// Sets the flags of the whole subtree before the first callback, so callbacks see a consistent
// tree. An object is live if it is active and its parent is live; one without a parent never is.
// If that result stays the same, as when an object under an inactive parent is switched off,
// nothing happens.
void World::treeChanged(Object& top) {
    // An object that is being destroyed is never activated again.
    auto lives = [](const Object& object, bool around) {
        return object.active_ && around && (object.live_ || !object.doomed_);
    };
    bool live = lives(top, top.parent_ && top.parent_->live_);
    if (live == top.live_) return;

    std::vector<Ref<Component>> changed;
    auto mark = [&](auto& self, Object& object) -> void {
        object.live_ = live;
        for (const auto& component : object.components_) changed.push_back(component.get());
        // Skips branches whose state stays the same, such as a child that is itself inactive when
        // its parent becomes live.
        for (const auto& inner : object.children_)
            if (lives(*inner, live) != inner->live_) self(self, *inner);
    };
    mark(mark, top);

    // Any of these callbacks may switch, move or destroy what comes later in the list.
    if (live) {
        // The first pass wakes the components and the second enables them, so onEnable can use
        // other components of the subtree that onWake has prepared.
        for (const auto& component : changed)
            if (component && component->object().live_) wakeOnly(*component);
        for (const auto& component : changed)
            if (component && component->object().live_ && component->enabled_ && !component->running_)
                enable(*component);
    } else {
        for (const auto& component : changed)
            if (component && !component->object().live_) {
                // onDisable may destroy the component, hence the second check. Routines are
                // stopped even if the component was not running.
                if (component->running_) disable(*component);
                if (component) RoutineFrame::stopAll(*component);
            }
    }
}

// Disabled components are woken too. The flag is set before the call, so onWake runs once even if
// it leads back here, and onDestroy later depends on it.
void World::wakeOnly(Component& component) {
    if (component.woke_) return;
    component.woke_ = true;
    guarded(component, [&] { component.onWake(); });
}

void World::wake(Component& component) {
    wakeOnly(component);
    if (component.object().live_ && component.enabled_ && !component.running_) enable(component);
}

// Each component remembers its position in the update lists, which lets disable() find its entry
// without a search. onEnable comes last, so a component that disables itself there is already
// fully listed.
void World::enable(Component& component) {
    if (component.doomed_) return;
    component.running_ = true;
    const ComponentType& type = component.type();
    if (type.updates) {
        component.updating_ = int(updating_.size());
        updating_.push_back(&component);
    }
    if (type.updatesLate) {
        component.updatingLate_ = int(updatingLate_.size());
        updatingLate_.push_back(&component);
    }
    if (!component.started_) starting_.push_back(&component);
    guarded(component, [&] { component.onEnable(); });
}

// Leaves a null instead of erasing, because an update loop may be running. If B leaves [A, B, C],
// the list becomes [A, null, C] and C keeps index 2.
void World::disable(Component& component) {
    component.running_ = false;
    if (component.updating_ >= 0) updating_[size_t(component.updating_)] = nullptr;
    if (component.updatingLate_ >= 0) updatingLate_[size_t(component.updatingLate_)] = nullptr;
    component.updating_ = component.updatingLate_ = -1;
    holes_ = true;
    guarded(component, [&] { component.onDisable(); });
}

// Repeats until nothing is queued, so components enabled by an onStart also start in this call.
// One that was disabled meanwhile is skipped, and enable() queues it again. One that was queued
// twice starts once, thanks to started_.
void World::start() {
    while (!starting_.empty()) {
        auto now = std::move(starting_);
        starting_.clear();
        for (const auto& component : now)
            if (component && component->running_ && !component->started_) {
                component->started_ = true;
                guarded(*component, [&] { component->onStart(); });
            }
    }
}

// A component enabled during the loop joins the end of the list but is skipped until start() has
// called its onStart.
void World::update(float seconds) {
    // The loop uses an index because updates add and remove components.
    for (size_t i = 0; i < updating_.size(); i++)
        if (Component* component = updating_[i]; component && component->started_)
            guarded(*component, [&] { component->onUpdate(seconds); });
}

void World::lateUpdate(float seconds) {
    for (size_t i = 0; i < updatingLate_.size(); i++)
        if (Component* component = updatingLate_[i]; component && component->started_)
            guarded(*component, [&] { component->onLateUpdate(seconds); });
    // Both update loops are over by now, so entries can move. [A, null, C] becomes [A, C], and C's
    // stored index changes from 2 to 1.
    if (!holes_) return;
    holes_ = false;
    auto close = [](std::vector<Component*>& list, int Component::* index) {
        std::erase(list, nullptr);
        for (size_t i = 0; i < list.size(); i++) list[i]->*index = int(i);
    };
    close(updating_, &Component::updating_);
    close(updatingLate_, &Component::updatingLate_);
}

// A marked object stays live and keeps its callbacks until sweep(). Marking it twice queues it
// once.
void World::destroy(Object& object) {
    if (&object == scene_ || &object == kept_ || &object == top_.get())
        throw std::logic_error("the scene itself ends by loading another");
    if (!object.doomed_) doomed_.push_back(&object);
    object.doomed_ = true;
}

void World::destroy(Component& component) {
    if (!component.doomed_) doomedComponents_.push_back(&component);
    component.doomed_ = true;
}

// Callbacks may mark more for destruction, so each round takes the lists away and the loop runs
// until both stay empty.
void World::sweep() {
    while (!doomed_.empty() || !doomedComponents_.empty()) {
        for (const auto& component : std::exchange(doomedComponents_, {})) {
            if (!component) continue;
            component->enabled_ = false;
            if (component->running_) disable(*component);
            // Only a component that had its onWake gets an onDestroy.
            if (component->woke_) guarded(*component, [&] { component->onDestroy(); });
            RoutineFrame::stopAll(*component);
            std::erase_if(component->object().components_, [&](const auto& owned) { return component == owned.get(); });
        }
        // The reference is null if the object went with another one earlier in the round, such as
        // its parent.
        for (const auto& object : std::exchange(doomed_, {}))
            if (object) end(*object);
    }
}

// Clearing active_ makes treeChanged() disable the live part and stop its routines, and doomed_
// keeps callbacks from reviving the object. The list for onDestroy is then gathered from the whole
// subtree, because treeChanged() passes over inactive branches.
void World::end(Object& object) {
    object.active_ = false;
    object.doomed_ = true;
    treeChanged(object);
    std::vector<Ref<Component>> inside;
    eachObject(object, [&](const Object& o) {
        for (const auto& component : o.components_) inside.push_back(component.get());
    });
    for (const auto& component : inside)  // a callback may have moved some of it out
        if (component && component->woke_ && component->object().isInside(object))
            guarded(*component, [&] { component->onDestroy(); });
    object.release();
}

// Works in three steps. It builds a detached tree and records which copy belongs to which
// original, then copies the fields, then attaches the tree. Fields must wait for the complete
// record, since a component may refer to a child that is built after it. Attaching last means that
// onWake finds the fields filled, and that `parent` may even lie inside `original` without endless
// recursion.
Object& World::copy(const Object& original, Object& parent, const std::string& id) {
    Copies copies;
    std::vector<std::pair<const Component*, Component*>> components;
    auto build = [&](auto& self, const Object& from) -> std::unique_ptr<Object> {
        auto to = std::make_unique<Object>(from.id_);
        to->name = from.name, to->tag = from.tag;
        to->position = from.position, to->rotation = from.rotation, to->scale = from.scale;
        to->size = from.size, to->anchorMin = from.anchorMin, to->anchorMax = from.anchorMax, to->pivot = from.pivot;
        to->active_ = from.active_;
        copies[&from] = to.get();
        for (const auto& component : from.components_) {
            Component& made = to->add(component->type());
            made.enabled_ = component->enabled_;
            copies[component.get()] = &made;
            components.emplace_back(component.get(), &made);
        }
        for (const auto& inner : from.children_) to->adopt(self(self, *inner));
        return to;
    };
    auto made = build(build, original);
    // Only the top object takes the new id; the children keep those of their originals.
    if (!id.empty()) made->id_ = id;
    for (auto [from, to] : components) {
        from->fields().copy(from, to, copies);
        to->onCopy(*from);
    }
    Object& placed = parent.adopt(std::move(made));
    treeChanged(placed);
    return placed;
}

// Collects the components first, so `visit` may change the tree. Those that stop running before
// their turn are left out, and an exception from `visit` is reported without reaching the caller.
void World::each(const std::function<void(Component&)>& visit) const {
    std::vector<Ref<Component>> all;
    eachObject(*top_, [&](const Object& object) {
        for (const auto& component : object.components_)
            if (component->running_) all.push_back(component.get());
    });
    for (const auto& component : all)
        if (component && component->running_) guarded(*component, [&] { visit(*component); });
}

World& world() { return state<World>(); }

void destroy(Object& object) { world().destroy(object); }
void destroy(Component& component) { world().destroy(component); }
Object& copy(const Object& original, Object& parent, const std::string& id) {
    return world().copy(original, parent, id);
}
// An object already below the kept root stays under its present parent.
void keep(Object& object) {
    if (!object.isInside(world().kept())) object.setParent(world().kept());
}

// An inactive object hides its whole branch unless `alsoInactive` is set. The two roots themselves
// are not offered to `wanted`.
std::vector<Object*> findAll(const std::function<bool(const Object&)>& wanted, bool alsoInactive) {
    std::vector<Object*> found;
    auto search = [&](auto& self, Object& object) -> void {
        if (!alsoInactive && !object.activeInTree()) return;
        if (wanted(object)) found.push_back(&object);
        for (int i = 0; i < object.childCount(); i++) self(self, object.child(i));
    };
    for (Object* top : {&world().scene(), &world().kept()})
        for (int i = 0; i < top->childCount(); i++) search(search, top->child(i));
    return found;
}

// Searches everything even when the first object matches, so its cost grows with the whole tree.
Object* findByName(std::string_view name, bool alsoInactive) {
    auto found = findAll([&](const Object& object) { return object.name == name; }, alsoInactive);
    return found.empty() ? nullptr : found.front();
}

}  // namespace engine
