// An object that stays empty and switched off until it is first needed. Scene files declare one with <popup>.
#pragma once
#include <vector>

#include "engine/scene/object.h"

namespace engine {

/// Marks the object, and stays on it after it was built.
class LazyObject : public Component {
    COMPONENT(LazyObject)

    bool built() const { return built_; }
    /// Adds the object's components and children and wakes them. Later calls do nothing.
    /// Throws DataError, and destroys the object, when its files have errors.
    void build();

    /// Notes that the object itself gets a component of this type when it is built.
    void addType(const ComponentType&);
    const std::vector<const ComponentType*>& types() const { return types_; }

    /// Returns the lazy object, built or not, that gets a component of this type or of one derived from it, or null.
    /// It prefers the current scene to the kept objects. It uses an index, so it is cheap enough for every frame.
    static LazyObject* find(const ComponentType&);

    Ref<Object> declaredIn;  // its parent in the file; paths find it there even after it has moved

protected:
    virtual void fill() = 0;

private:
    std::vector<const ComponentType*> types_;
    bool built_ = false;
};

}  // namespace engine
