#include "engine/ui/text.h"

#include "engine/drawing.h"
#include "engine/media.h"
#include "engine/ui/canvas.h"

namespace engine {

TextStyle Text::style() const {
    TextStyle style;
    style.face = face;
    style.size = fontSize;
    style.smallest = smallest;
    style.colour = colour;
    style.align = align;
    style.stand = stand;
    style.wrap = wrap;
    style.lineHeight = lineHeight;
    return outline.a > 0 ? style.outlined(outline) : style;
}

const TextBlock& Text::block() {
    TextStyle now = style();
    Vec2 box = object().box().size();
    if (text != laidOut_ || box != laidOutBox_ || now != laidOutStyle_) {
        block_ = fonts().layout(text, now, box);
        laidOut_ = text, laidOutBox_ = box, laidOutStyle_ = now;
    }
    return block_;
}

Vec2 Text::wantedSize(float widthLimit) { return fonts().layout(text, style(), {widthLimit, 0}).size; }

void Text::draw(Drawing& drawing) {
    if (text.empty()) return;
    if (drawing.touches) {
        if (!block_.links.empty()) drawing.hear(*this, drawing.area);
        return;
    }
    drawing.painter.text(block(), drawing.place, {drawing.area.min.x, drawing.area.max.y}, drawing.tint);
}

const TextBlock::Link* Text::linkAt(Vec2 position) const {
    Box area = object().box();
    Vec2 inside = object().world().inverse(position);
    for (const auto& link : block_.links)
        if (link.area.contains({inside.x - area.min.x, area.max.y - inside.y})) return &link;
    return nullptr;
}

bool Text::takes(const Touch& touch) const { return !touch.covered && linkAt(touch.position); }

void Text::onRelease(const Touch& touch) {
    const TextBlock::Link* link = touch.inside && !touch.dragging ? linkAt(touch.position) : nullptr;
    if (link) linkTapped.raise(std::string(link->name));
}

}  // namespace engine
