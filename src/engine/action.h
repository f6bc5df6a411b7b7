// What a button, a clip or a script sets off.
#pragma once
#include <functional>
#include <vector>

#include "engine/component.h"

namespace engine {

/// Calls in order, each guarded. In scene files an object's path and an operation, with arguments:
/// click="Popup.OpenPanel" or click="../Tabs.select(2); Bell.ring". Read when the scene is built, so a wrong one stops
/// it.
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
        Ref<Component> target;
        const Operation* operation = nullptr;
        Data::List arguments;
    };
    std::vector<Call> calls_;
};

template <>
struct Codec<Action> {
    static void read(const Data&, Action&, const Reading&);
    static Data write(const Action&, Enums);
    static void copy(const Action& from, Action& to, const Copies&);  // calls inside the copied tree go to the copies
};

}  // namespace engine
