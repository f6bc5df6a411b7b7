// An operation is a member function that scene files can call by name. A component lists its own with ACTIONS(...).
#pragma once
#include <string>
#include <tuple>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/data/describe.h"

namespace engine {

class Component;

struct Operation {
    std::string name;
    size_t arguments;
    // An argument that names an object is a path relative to the component's object.
    void (*call)(Component&, const Data::List&);
    void (*check)(Component&, const Data::List&);  // throws DataError if the arguments don't fit
};
class Operations {
public:
    template <auto Method>
    void add(const char* name) {
        add(name, Method);
        all_.back().call = [](Component& c, const Data::List& given) { call(c, Method, given); };
        all_.back().check = [](Component& c, const Data::List& given) { arguments(c, Method, given); };
    }
    const std::vector<Operation>& all() const { return all_; }

private:
    template <class Owner, class Result, class... Args>
    void add(const char* name, Result (Owner::*)(Args...)) {
        all_.push_back({name, sizeof...(Args), nullptr, nullptr});
    }
    template <class Owner, class Result, class... Args>
    static auto arguments(Component& component, Result (Owner::*)(Args...), const Data::List& given) {
        return [&]<size_t... I>(std::index_sequence<I...>) {
            return std::tuple<std::decay_t<Args>...>{
                fromData<std::decay_t<Args>>(given.at(I), readingOf(component))...};
        }(std::index_sequence_for<Args...>());
    }
    template <class Owner, class Result, class... Args>
    static void call(Component& component, Result (Owner::*method)(Args...), const Data::List& given) {
        std::apply([&](auto&&... each) { (dynamic_cast<Owner&>(component).*method)(std::move(each)...); },
                   arguments(component, method, given));
    }
    static Reading readingOf(Component&);
    std::vector<Operation> all_;
};

}  // namespace engine
