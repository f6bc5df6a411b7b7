// Draws a picture or a plain colour in the interface.
#pragma once
#include "engine/assets/picture_name.h"
#include "engine/input/input.h"
#include "engine/scene/component.h"
#include "engine/view/draw_tree.h"
#include "engine/view/layout.h"

namespace engine {

/// Fills its object's rectangle. Pictures with margins stretch in their middle only.
class Image : public Component, public Measured {
    COMPONENT(Image, picture, colour, grey, keepProportions, fill, amount, fromEnd, touchable)
    INNER_ENUM(Fill, None, Horizontal, Vertical, Round)

    PictureName picture;  // empty: a plain colour
    Colour colour;
    float grey = 0;  // 1: greyscale
    bool keepProportions = false;
    Fill fill = Fill::None;  // how `amount` cuts it: bars from the left or bottom, clocks clockwise
    float amount = 1;
    bool fromEnd = false;    // bars from the right or top
    bool touchable = false;  // true: it blocks touches to whatever lies beneath it

    /// Shows the picture in the named state where it has one: "pressed", "disabled", "normal".
    void show(const std::string& state);

    void draw(Drawing&) override;
    Vec2 wantedSize(float widthLimit) override;

private:
    PictureName stated_, statedFrom_;
    std::string state_;
};

}  // namespace engine
