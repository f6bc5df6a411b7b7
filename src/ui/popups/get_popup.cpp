/*
 * Looks for a popup by component type in two places: first among the lazy objects, then among the
 * popups that registered when they woke. getPopup builds a lazy one before it takes the component,
 * whereas hasPopup and builtPopup build nothing.
 */
#include "ui/popups/get_popup.h"

#include <stdexcept>
#include <vector>

#include "engine/loading/scenes.h"
#include "engine/scene/game.h"
#include "engine/scene/lazy_object.h"

namespace vantorel {

namespace {

struct WokenPopups : std::vector<Ref<Object>> {};

// Climbs from the component's type through its bases, so a popup is also found by a base class.
// The climb ends at null when base isn't among them.
bool derivesFrom(const ComponentType* type, const ComponentType& base) {
    while (type && type != &base) type = type->base;
    return type;
}

Component* componentOf(const Object& object, const ComponentType& type) {
    for (const auto& component : object.components())
        if (derivesFrom(&component->type(), type)) return component.get();
    return nullptr;
}

Object* objectWith(const ComponentType& type) {
    if (const LazyObject* lazy = LazyObject::find(type)) return &lazy->object();
    for (const auto& object : state<WokenPopups>())
        if (object && componentOf(*object, type)) return object.get();
    return nullptr;
}

}  // namespace

void registerPopup(PopOpenCloseAnim& popup) {
    auto& woken = state<WokenPopups>();
    // Drops the popups that no longer exist, so that the list doesn't grow with each new one.
    std::erase_if(woken, [](const Ref<Object>& object) { return !object; });
    woken.push_back(&popup.object());
}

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
