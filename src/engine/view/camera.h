// What of the world the window shows.
#pragma once
#include "engine/draw/painter.h"
#include "engine/scene/component.h"

namespace engine {

/// The window's view. The window keeps it up to date.
struct View {
    Vec2 size = DesignedView;  // in reference pixels: at least this much, so that nothing is ever cut off
    Box safe{{0, 0}, {1, 1}};  // the part free of notches and round corners
};

/// Looks at its object's place. The first one that runs is the one that counts; without any, the world's middle is
/// shown in its natural size.
class Camera : public Component {
    COMPONENT(Camera, height, background)

    float height = 10.8f;  // world units from the top to the bottom of a view of 1080
    Colour background = Colour::hex(0xBCE7F7);

    void onEnable() override;
    void onDisable() override;
};

Camera* mainCamera();
/// From the view, in reference pixels around its middle, to the world. Touches go this way.
Transform viewTransform();

/// Draws all that lives as the main camera sees it.
void drawView(Painter&);

}  // namespace engine
