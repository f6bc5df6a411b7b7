// Decides which area of the world the window shows.
#pragma once
#include "engine/draw/painter.h"
#include "engine/scene/component.h"

namespace engine {

/// The window's view. The window keeps it up to date. Its areas are fractions of the window.
struct View {
    Vec2 size = DesignedView;  // in reference pixels; never smaller than DesignedView
    Box safe{{0, 0}, {1, 1}};  // the part free of notches and round corners
    Box free{{0, 0}, {1, 1}};  // the part that no banner covers

    /// Returns the part that canvases and cameras fit into, as if it were the whole window. Of the safe area, only the
    /// left and right sides count.
    Box usable(bool avoidsBanner) const;
    /// Returns the part that the object's outermost canvas fits into.
    Box usableFor(const Object&) const;
    Vec2 centreOf(const Box& area) const { return size * (area.centre() - Vec2{.5f, .5f}); }  // from the window's
};

/// Keeps the canvas on its object as it is while a banner covers a part of the window.
class IgnoresBanner : public Component {
    COMPONENT(IgnoresBanner)
};

/// Stretches its object over the whole window, also behind a banner or a notch. Put it on veils. The object is a
/// canvas, or its parent fills one.
class FullWindow : public Component {
    COMPONENT(FullWindow)

    void onEnable() override { onLateUpdate(0); }
    void onLateUpdate(float) override;
};

/// Centres the view on its object. The first enabled camera is the main one. Without a camera, the view shows the
/// world's origin at its natural size. A camera shifts and zooms out to keep the designed view clear of notches.
class Camera : public Component {
    COMPONENT(Camera, height, background, fitsFreeArea, verticalAlign)

    float height = 10.8f;  // world units from the top to the bottom of a view of 1080
    Colour background = Colour::hex(0xBCE7F7);
    bool fitsFreeArea = false;  // true: it keeps the designed view clear of the banner too
    float verticalAlign = .5f;  // where a tall window shows the designed view: 0 bottom, .5 middle, 1 top

    void onEnable() override;
    void onDisable() override;
};

Camera* mainCamera();
/// Returns the transform from the view (reference pixels from its centre) to the world. Touches are converted with it.
Transform viewTransform();

/// Draws all active objects as the main camera sees them.
void drawView(Painter&);

}  // namespace engine
