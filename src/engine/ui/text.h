// Draws text in the interface or the world.
#pragma once
#include "engine/base/signal.h"
#include "engine/draw/text.h"
#include "engine/input/input.h"
#include "engine/scene/component.h"
#include "engine/view/layout.h"

namespace engine {

/// Lays the text out in its object's rectangle. The layout is cached, so setting the same text again costs nothing.
/// Scene files choose the look with `style` (see TextStyles). Fonts lists the tags that `markup` enables.
class Text : public Component, public Measured, public TouchHandler {
    COMPONENT(Text, text, face, fontSize, smallest, colour, outline, shadow, align, verticalAlign, wrap, lineHeight,
              markup, ownDirection)

    std::string text;
    std::string face = "text";  // "text" for sentences, "display" for titles, buttons and numbers
    float fontSize = 36;        // in reference pixels, in the world too
    float smallest = 0;         // the font shrinks down to this size to fit; 0: it never shrinks
    Colour colour = Colour::hex(0x4A2030);
    Colour outline{0, 0, 0, 0};              // its width follows the font size
    Colour shadow{0, 0, 0, 0};               // below an outline; transparent: the outline's colour
    float align = .5f, verticalAlign = .5f;  // 0 left or bottom, .5 middle, 1 right or top
    bool wrap = true;
    float lineHeight = 1;
    bool markup = false;  // true: tags such as <color=#338F25> take effect. Pass outside text through escapeMarkup.
    bool ownDirection = false;  // true: its letters decide whether it runs to the left, as in players' words

    Signal<const std::string&> linkTapped;  // with the link's name

    const TextBlock& block();  // returns the current layout
    Vec2 wantedSize(float widthLimit) override;

    void draw(Drawing&) override;
    Box touchArea() const override { return object().box(); }
    bool takes(const Touch&) const override;
    void onRelease(const Touch&) override;

private:
    TextStyle style() const;
    const TextBlock& layOut(Vec2 box);  // in reference pixels
    const TextBlock::Link* linkAt(Vec2 position) const;

    float grey_ = 0;  // the greyness of the last draw
    TextBlock block_;
    std::string laidOut_;
    TextStyle laidOutStyle_;
    Vec2 laidOutBox_{-1, -1};
};

}  // namespace engine
