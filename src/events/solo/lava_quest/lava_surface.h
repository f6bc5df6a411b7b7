// A lake of lava that flows and glows.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/assets/picture_name.h"
#include "engine/draw/painter.h"
#include "engine/scene/component.h"

namespace vantorel {

/// Fills its rectangle with the picture, bent into waves, and lets a glow travel over it. The picture must be at least
/// as wide as the window, or it would be rasterised at twice its size.
class LavaSurface : public Component {
    COMPONENT(LavaSurface, picture, glow)

    PictureName picture;
    Colour glow = Colour::hex(0xFFF08A);

    void draw(Drawing&) override;

private:
    std::vector<MeshVertex> mesh_, light_;
};

}  // namespace vantorel
