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

    std::vector<const ComponentType*> types;  // of the components that the object itself gets
    Ref<Object> declaredIn;                   // its parent in the file; paths find it there even after it has moved

protected:
    virtual void fill() = 0;

private:
    bool built_ = false;
};

}  // namespace engine
