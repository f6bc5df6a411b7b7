#include "ui/popups/get_popup.h"

#include <algorithm>
#include <map>
#include <stdexcept>

#include "engine/loading/scenes.h"
#include "engine/scene/game.h"
#include "engine/scene/lazy_object.h"

namespace vantorel {

namespace {

/// Saves a search through the whole scene at every use.
struct FoundPopups : std::map<const ComponentType*, Ref<Object>> {};

bool derivesFrom(const ComponentType* type, const ComponentType& base) {
    while (type && type != &base) type = type->base;
    return type;
}

Component* componentOf(const Object& object, const ComponentType& type) {
    for (const auto& component : object.components())
        if (derivesFrom(&component->type(), type)) return component.get();
    return nullptr;
}

bool willHave(const Object& object, const ComponentType& type) {
    const auto* lazy = object.get<LazyObject>();
    return lazy && std::ranges::any_of(lazy->types, [&](const ComponentType* own) { return derivesFrom(own, type); });
}

Object* objectWith(const ComponentType& type) {
    Ref<Object>& known = state<FoundPopups>()[&type];
    if (!known) {
        const auto found = findAll([&](const Object& o) { return componentOf(o, type) || willHave(o, type); }, true);
        if (!found.empty()) known = found.front();
    }
    return known.get();
}

}  // namespace

bool hasPopup(const ComponentType& type) { return objectWith(type); }

Component* builtPopup(const ComponentType& type) {
    const Object* object = objectWith(type);
    return object ? componentOf(*object, type) : nullptr;
}

Component& getPopup(const ComponentType& type) {
    if (Object* object = objectWith(type)) {
        if (auto* lazy = object->get<LazyObject>()) lazy->build();
        if (Component* popup = componentOf(*object, type)) return *popup;
    }
    throw std::logic_error("the scene '" + state<Scenes>().name() + "' has no <popup> with a " + type.name);
}

}  // namespace vantorel
