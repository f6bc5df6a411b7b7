// Lets a lake of lava flow and glow.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/assets/picture_name.h"
#include "engine/draw/painter.h"
#include "engine/scene/component.h"

namespace vantorel {

/// Draws waves of light that drift over its rectangle and fade in and out. The nearer ones are larger and faster. They
/// cover only a small part of the lake, which keeps a frame cheap without a graphics card.
class LavaStreaks : public Component {
    COMPONENT(LavaStreaks, picture, count)

    PictureName picture;
    int count = 16;

    void draw(Drawing&) override;

private:
    std::vector<MeshVertex> mesh_;
};

}  // namespace vantorel
