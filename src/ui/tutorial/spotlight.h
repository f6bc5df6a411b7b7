// Dims the screen except for a few holes.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"

namespace vantorel {

/// Fills its rectangle with a colour, but leaves out the rectangles of the active `holes`, with fully rounded ends.
class Spotlight : public Component {
    COMPONENT(Spotlight, colour, holes, touchable)

    Colour colour;
    std::vector<Ref<Object>> holes;
    bool touchable = true;  // blocks touches, also in the holes

    void draw(Drawing&) override;
};

}  // namespace vantorel
