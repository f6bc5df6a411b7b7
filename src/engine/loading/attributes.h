// What the attributes of an <object> say.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/scene/object.h"

namespace engine {

struct Attributes {
    std::string id, templateName;
    std::optional<std::string> name, tag;
    std::optional<bool> active;

    std::optional<Vec2> position, scale, size, pivot;
    std::optional<float> rotation;
    std::optional<Box> anchors;
    std::vector<std::string> anchor;  // "top left", "fill", "top fill"
    std::vector<float> at;            // left, top, width and height in reference pixels, as in the mock-ups
    std::vector<float> hinge;         // lies over its whole parent and turns about this point of it, measured likewise

    static constexpr const char* recordName = "object";
    void describeRecord(Fields&) const;

    /// Moves and sizes the object. Its components and what is around it stand already.
    void place(Object&) const;
};

}  // namespace engine
