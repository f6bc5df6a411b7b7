// An Action is a list of calls that a button, an animation clip or a script triggers.
#pragma once
#include <functional>
#include <vector>

#include "engine/scene/object.h"

namespace engine {

/// The calls run in order; one that throws is reported and the rest still run. In a scene file, a call is an object's
/// path, an operation of one of its components, and arguments: click="../Tabs.select(2); ring;
/// ../Hint.setActive(false)". A call without a path goes to the action's own object, and every object has `setActive`.
/// Paths, names and arguments are checked when the scene is built.
class Action {
public:
    Action() = default;
    Action(std::function<void()> call) { add(std::move(call)); }

    void add(std::function<void()>);
    void add(const Mortal& owner, std::function<void()>);  // skipped once the owner is destroyed
    void set(std::function<void()>);                       // replaces all calls
    void clear() { calls_.clear(); }
    bool empty() const { return calls_.empty(); }
    void operator()() const;

private:
    friend struct Codec<Action>;
    struct Call {
        std::function<void()> run;
        bool owned = false;
        Ref<const Mortal> owner;
        // These describe a call from a scene file.
        Ref<Object> object;
        Ref<Component> component;
        const Operation* operation = nullptr;  // null means the object's setActive
        Data::List arguments;
    };
    static Call read(std::string_view text, Object& from);
    std::vector<Call> calls_;
};

template <>
struct Codec<Action> {
    static void read(const Data&, Action&, const Reading&);
    static Data write(const Action&, Enums);
    /// Copies only the calls from scene files. Calls that code added must be added to the copy again.
    static void copy(const Action& from, Action& to, const Copies&);
};

}  // namespace engine
