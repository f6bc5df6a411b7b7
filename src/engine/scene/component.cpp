/*
 * Keeps the registry of component types and the parts of Component that depend on it. Registrars
 * only store functions before main, and the first lookup calls them to build an index by name that
 * later lookups share. Components use their type to find operations and to cache their field
 * lists, and they tell the world when their enabled flag changes whether they run.
 */
#include "engine/scene/component.h"

#include <algorithm>
#include <map>
#include <stdexcept>
#include <unordered_map>

#include "engine/scene/object.h"
#include "engine/scene/world.h"

namespace engine {

namespace {
// Registrars run before main, in any order, so the types themselves are created on first use.
std::vector<const ComponentType& (*)()>& registered() {
    static std::vector<const ComponentType& (*)()> list;
    return list;
}

const std::map<std::string, const ComponentType*, std::less<>>& typesByName() {
    // The index is built once, so a type registered after the first lookup would not be found.
    static const auto types = [] {
        std::map<std::string, const ComponentType*, std::less<>> byName;
        for (auto type : registered())
            if (!byName.emplace(type().name, &type()).second)
                throw std::logic_error("two components are called " + type().name);
        return byName;
    }();
    return types;
}
}  // namespace

TypeRegistrar::TypeRegistrar(const ComponentType& (*type)()) { registered().push_back(type); }

const ComponentType* ComponentType::find(std::string_view name) {
    auto found = typesByName().find(name);
    return found == typesByName().end() ? nullptr : found->second;
}

std::vector<const ComponentType*> ComponentType::all() {
    std::vector<const ComponentType*> types;
    for (const auto& [name, type] : typesByName()) types.push_back(type);
    return types;
}

const Operation* ComponentType::operation(std::string_view wanted) const {
    // The search goes from the derived type to its bases, so an operation of the derived type
    // hides one of the same name below it.
    for (const ComponentType* type = this; type; type = type->base)
        for (const Operation& operation : type->operations.all())
            if (operation.name == wanted) return &operation;
    return nullptr;
}

void Component::setEnabled(bool enabled) {
    if (enabled_ == enabled) return;
    enabled_ = enabled;
    // Before it wakes, or in an inactive object, a component just remembers the flag and gets no
    // callback.
    if (!woke_ || !object_->activeInTree()) return;
    if (enabled && !running_) world().enable(*this);
    if (!enabled && running_) world().disable(*this);
}

const Fields& Component::fields() const {
    static std::unordered_map<const ComponentType*, Fields> known;
    // The first component of a type describes the fields for all others of that type. References
    // into an unordered_map stay valid when it grows, so callers may keep the result.
    auto [found, isNew] = known.try_emplace(&type());
    if (isNew) describe(found->second);
    return found->second;
}

std::string pathOf(const Component& component) { return component.object().path(); }

}  // namespace engine
