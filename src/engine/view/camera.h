// Decides which area of the world the window shows.
#pragma once
#include "engine/draw/painter.h"
#include "engine/scene/component.h"

namespace engine {

/// The window's view. The window keeps it up to date.
struct View {
    Vec2 size = DesignedView;  // in reference pixels; never smaller than DesignedView
    Box safe{{0, 0}, {1, 1}};  // the part free of notches and round corners
    /// The part that no banner covers. Canvases fit into it as if it were the whole window, unless they have a
    /// FullWindow.
    Box free{{0, 0}, {1, 1}};

    Vec2 freeSize() const { return size * free.size(); }
    Vec2 freeCentre() const { return size * (free.centre() - Vec2{.5f, .5f}); }  // from the window's centre
};

/// Makes the canvas on its object fill the whole window, also while a banner covers a part of it.
class FullWindow : public Component {
    COMPONENT(FullWindow)
};

/// Centres the view on its object. The first enabled camera is the main one. Without a camera, the view shows the
/// world's origin at its natural size.
class Camera : public Component {
    COMPONENT(Camera, height, background, fitsFreeArea)

    float height = 10.8f;  // world units from the top to the bottom of a view of 1080
    Colour background = Colour::hex(0xBCE7F7);
    bool fitsFreeArea = false;  // true: it shifts and zooms out, so that View::free shows the whole designed view

    void onEnable() override;
    void onDisable() override;
};

Camera* mainCamera();
/// Returns the transform from the view (reference pixels from its centre) to the world. Touches are converted with it.
Transform viewTransform();

/// Draws all active objects as the main camera sees them.
void drawView(Painter&);

}  // namespace engine
