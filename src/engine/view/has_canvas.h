// Tells quickly whether an object has a canvas. The view asks it for many objects in each frame.
#pragma once
#include <algorithm>

#include "engine/view/canvas.h"

namespace engine {

/// Like get<Canvas>(), but compares types in place of casting each component.
inline bool hasCanvas(const Object& object) {
    const ComponentType& canvas = Canvas::componentType();
    return std::ranges::any_of(object.components(), [&](const auto& each) { return &each->type() == &canvas; });
}

}  // namespace engine
