// What a <popup> element leaves in the scene.
#pragma once
#include <string>
#include <vector>

#include "engine/assets/scene_file.h"
#include "engine/scene/lazy_object.h"

namespace engine {

/// Keeps the elements that describe the popup until it is built.
class DeclaredPopup : public LazyObject {
    COMPONENT_FROM(DeclaredPopup, LazyObject)

    struct Part {
        std::string path;        // from the popup; empty for the popup itself
        const Element* element;  // <popup>, <override> or <add>
    };
    std::vector<Part> parts;  // in the order in which they apply

protected:
    void fill() override;
};

}  // namespace engine
