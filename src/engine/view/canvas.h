// The root of an interface, and components that affect a whole subtree of it.
#pragma once
#include <optional>

#include "engine/scene/component.h"
#include "engine/view/draw_tree.h"

namespace engine {

/// A canvas stays in front of the camera and fills its view. Under a canvas, one unit is one reference pixel.
///
/// A nested canvas only changes the draw order: its subtree is sorted on its own, also against other canvases.
/// A disabled canvas hides its object.
class Canvas : public Component {
    COMPONENT(Canvas, layer, order, inWorld, reference, match)

    SortingLayer layer = "Default";
    int order = 0;
    bool inWorld = false;  // true: it doesn't follow the camera, like a speech bubble
    /// The smallest size of the canvas. A window of another shape makes it wider or higher.
    Vec2 reference = DesignedView;
    /// If set, the canvas matches the reference width (0), the reference height (1), or a blend of the two.
    std::optional<float> match;

    void onEnable() override;
    void onDisable() override;
    void surround(Drawing&) override;
    /// Moves and resizes the canvas to fill the view. The layout phase calls it in every frame.
    void fit();
};

/// Sets the size of the view and refits all canvases at once. Returns false if the size is unchanged.
bool resizeView(Vec2 size);

/// Returns the reference pixels per unit for this object: 1 under a canvas, 100 in the world.
float pixelsPerUnit(const Object&);

/// Sets the opacity of a subtree and whether it receives touches.
class Group : public Component {
    COMPONENT(Group, alpha, touchable)

    float alpha = 1;
    bool touchable = true;  // false: touches pass through to what lies behind

    void surround(Drawing&) override;
};

/// Shows its children inside its rectangle only.
class Clip : public Component {
    COMPONENT(Clip)

    void surround(Drawing&) override;
    void drawn(Drawing&) override;
};

/// Keeps its object within the part of its canvas that no notch covers.
class SafeArea : public Component {
    COMPONENT(SafeArea)

    void onEnable() override;
    void onLateUpdate(float) override;
};

}  // namespace engine
