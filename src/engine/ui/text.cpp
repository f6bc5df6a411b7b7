/*
 * Draws a string through a cached layout and finds the link in it that a tap hits. The cache holds
 * the last string, box and style, and is renewed only when one of them differs. Drawing has a pass
 * for the picture and one for hit areas; linkAt() reads the layout that was made last, without
 * making one itself.
 */
#include "engine/ui/text.h"

#include "engine/assets/media.h"
#include "engine/view/canvas.h"
#include "engine/view/draw_tree.h"

namespace engine {

DEFINE_COMPONENT(Text)

namespace {
Colour greyed(Colour colour, float grey) {
    float light = .3f * colour.r + .59f * colour.g + .11f * colour.b;
    return lerp(colour, {light, light, light, colour.a}, grey);
}
}  // namespace

TextStyle Text::style() const {
    TextStyle style;
    style.face = face;
    style.size = fontSize;
    style.smallest = smallest;
    style.colour = greyed(colour, grey_);
    style.shadowColour = greyed(shadow, grey_);
    style.align = align;
    style.verticalAlign = verticalAlign;
    style.wrap = wrap;
    style.lineHeight = lineHeight;
    style.markup = markup;
    style.ownDirection = ownDirection;
    return outline.a > 0 ? style.outlined(greyed(outline, grey_)) : style;
}

const TextBlock& Text::block() { return layOut(object().box().size() * pixelsPerUnit(object())); }

const TextBlock& Text::layOut(Vec2 box) {
    TextStyle now = style();
    if (text != laidOut_ || box != laidOutBox_ || now != laidOutStyle_) {
        block_ = fonts().layout(text, now, box);
        laidOut_ = text, laidOutBox_ = box, laidOutStyle_ = now;
    }
    return block_;
}

// Measures apart from the cache, so that asking for a size doesn't replace the layout on the
// screen.
Vec2 Text::wantedSize(float widthLimit) {
    float pixels = pixelsPerUnit(object());
    return fonts().layout(text, style(), {widthLimit * pixels, 0}).size / pixels;
}

void Text::draw(Drawing& drawing) {
    if (text.empty() || (drawing.touches && (!markup || text.find("<link=") == std::string::npos))) return;
    // The touch pass keeps the grey of the picture pass, as another grey would change the style
    // and lay the text out again.
    if (!drawing.touches) grey_ = drawing.grey;
    const TextBlock& shown = layOut(drawing.area.size() * drawing.pixels);
    if (drawing.touches) return drawing.addHitArea(*this, drawing.area);
    // Puts the origin at the top left corner and scales layout pixels down to units.
    Transform pixels =
        drawing.transform * Transform::of({drawing.area.min.x, drawing.area.max.y}, 0, Vec2{1, 1} / drawing.pixels);
    drawing.painter.text(shown, pixels, {}, drawing.tint);
}

const TextBlock::Link* Text::linkAt(Vec2 position) const {
    Box area = object().box();
    Vec2 inside = object().world().inverse(position);
    Vec2 fromCorner = Vec2{inside.x - area.min.x, area.max.y - inside.y} * pixelsPerUnit(object());
    for (const auto& link : block_.links)
        if (link.area.contains(fromCorner)) return &link;
    return nullptr;
}

bool Text::takes(const Touch& touch) const { return !touch.covered && linkAt(touch.position); }

void Text::onRelease(const Touch& touch) {
    const TextBlock::Link* link = touch.inside && !touch.dragging ? linkAt(touch.position) : nullptr;
    // Copies the name, because a listener that changes the text may cause a new layout and so
    // destroy the link.
    if (link) linkTapped.raise(std::string(link->name));
}

}  // namespace engine
