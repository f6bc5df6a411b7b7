/*
 * Draws a blinking bar, or a tint over the whole text, from the layout of the Text on the same
 * object. The bar's place is found by measuring the label's string again with the style set up
 * here.
 */
#include "engine/ui/text_cursor.h"

#include <cmath>

#include "engine/assets/media.h"
#include "engine/draw/cursor_area.h"
#include "engine/scene/game.h"
#include "engine/ui/text.h"
#include "engine/view/draw_tree.h"

namespace engine {

DEFINE_COMPONENT(TextCursor)

void TextCursor::moved() { since_ = gameClock().realTime; }

void TextCursor::draw(Drawing& drawing) {
    constexpr float HalfWidth = 2;  // reference pixels
    const Colour selection = Colour::hex(0x22B8B2, .35f);
    if (drawing.touches) return;
    Text& label = object().need<Text>();
    const TextBlock& shown = label.block();
    const Transform pixels =
        drawing.transform * Transform::of({drawing.area.min.x, drawing.area.max.y}, 0, Vec2{1, 1} / drawing.pixels);
    const auto fill = [&](const Box& area, Colour colour) {  // y down
        drawing.painter.box(pixels, {{area.min.x, -area.max.y}, {area.max.x, -area.min.y}}, colour * drawing.tint);
    };
    if (selectsAll) return fill(shown.bounds, selection);
    // The bar shows in the first half of each second since moved(): at 2.3 s it is there, at 2.7 s
    // it is not.
    if (std::fmod(gameClock().realTime - since_, 1) >= .5) return;
    TextStyle style;
    style.face = label.face;
    // The layout's size, not the label's, since the text may have shrunk to fit.
    style.size = shown.fontSize;
    style.align = label.align;
    style.verticalAlign = label.verticalAlign;
    style.wrap = label.wrap;
    style.lineHeight = label.lineHeight;
    style.markup = label.markup;
    const Box place = cursorArea(fonts(), label.text, style, shown.box, letter);
    fill({place.min - Vec2{HalfWidth, 0}, place.max + Vec2{HalfWidth, 0}}, label.colour);
}

}  // namespace engine
