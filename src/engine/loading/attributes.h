// The attributes of an <object> element.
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
    std::vector<float> hinge;         // the object covers its parent and rotates about this point, in the same pixels

    static constexpr const char* recordName = "object";
    void describeRecord(Fields&) const;

    /// Sets the object's position, size and anchors. Its components and its parent must be complete.
    void applyTransform(Object&) const;
};

}  // namespace engine
