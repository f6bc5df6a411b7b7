#include "engine/scene/lazy_object.h"

#include <map>
#include <utility>

#include "engine/scene/game.h"
#include "engine/scene/world.h"

namespace engine {

namespace {

/// Also holds the objects of a scene that is still loading, and dead ones until their type is next added.
struct LazyObjectsByType : std::map<const ComponentType*, std::vector<Ref<LazyObject>>> {};

}  // namespace

DEFINE_COMPONENT(LazyObject)

void LazyObject::build() {
    if (!std::exchange(built_, true)) fill();
}

void LazyObject::addType(const ComponentType& added) {
    types_.push_back(&added);
    for (const ComponentType* type = &added; type; type = type->base) {
        auto& objects = state<LazyObjectsByType>()[type];
        std::erase_if(objects, [this](const Ref<LazyObject>& known) { return !known || known == this; });
        objects.push_back(this);
    }
}

LazyObject* LazyObject::find(const ComponentType& type) {
    const auto& objects = state<LazyObjectsByType>()[&type];
    for (const Object* root : {&world().scene(), &world().kept()})
        for (const auto& lazy : objects)
            if (lazy && lazy->object().isInside(*root)) return lazy.get();
    return nullptr;
}

}  // namespace engine
