// The frame of an interface, and what holds for a whole part of it.
#pragma once
#include <optional>

#include "engine/scene/component.h"
#include "engine/view/draw_tree.h"

namespace engine {

/// Below a canvas a unit is a reference pixel. It keeps standing before the camera, as large as what the camera sees.
///
/// A canvas inside another one only sorts: it lifts its part out of the order around it, over other canvases too.
/// Switched off, a canvas hides its object.
class Canvas : public Component {
    COMPONENT(Canvas, layer, order, inWorld, reference, match)

    SortingLayer layer = "Default";
    int order = 0;
    bool inWorld = false;  // stays where it is put, as a speech bubble does
    /// So many units fit in at least, and more to one side in windows of another shape.
    Vec2 reference = DesignedView;
    /// Instead, exactly so many across (0), from top to bottom (1), or something between the two.
    std::optional<float> match;

    void onEnable() override;
    void onDisable() override;
    void surround(Drawing&) override;
    /// Stands before the camera. Done in each frame's layout.
    void fit();
};

/// The window shows so much from now on. Whoever fits itself into the interface finds it in its new size at once.
/// False: nothing has changed.
bool resizeView(Vec2 size);

/// Reference pixels in a unit of what lies on this object: 1 from a canvas down, 100 in the world.
float pixelsPerUnit(const Object&);

/// Fades a part of the interface and decides whether it is touched.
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
