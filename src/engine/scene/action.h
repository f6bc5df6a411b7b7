// What a button, a clip or a script sets off.
#pragma once
#include <functional>
#include <vector>

#include "engine/scene/object.h"

namespace engine {

/// Calls in order, each guarded. In scene files an object's path and an operation of one of its components, with
/// arguments: click="/Popups/Shop.open", click="../Tabs.select(2); ring; ../Hint.setActive(false)". Without a path it
/// is the own object's; every object has `setActive`. All of it is checked when the scene is built.
class Action {
public:
    Action() = default;
    Action(std::function<void()> call) { add(std::move(call)); }

    void add(std::function<void()>);
    void add(const Mortal& owner, std::function<void()>);  // ends with its owner
    void set(std::function<void()>);                       // instead of all others
    void clear() { calls_.clear(); }
    bool empty() const { return calls_.empty(); }
    void operator()() const;

private:
    friend struct Codec<Action>;
    struct Call {
        std::function<void()> run;
        bool owned = false;
        Ref<const Mortal> owner;
        // From a scene file:
        Ref<Object> object;
        Ref<Component> component;
        const Operation* operation = nullptr;  // null: the object's setActive
        Data::List arguments;
    };
    static Call read(std::string_view text, Object& from);
    std::vector<Call> calls_;
};

template <>
struct Codec<Action> {
    static void read(const Data&, Action&, const Reading&);
    static Data write(const Action&, Enums);
    /// Only the calls from files: who added others to the original adds them to the copy.
    static void copy(const Action& from, Action& to, const Copies&);
};

}  // namespace engine
