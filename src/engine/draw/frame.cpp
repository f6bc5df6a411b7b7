/*
 * Turns drawing requests in world units into a short list of textured triangles for SDL. resize
 * must come before begin, which takes its clip from the window; then follow the requests, finish
 * and show. Requests become convex pieces cut to the current clip, held by entries that carry a
 * layer and an order. A picture whose raster is not ready leaves an empty entry, which finish
 * fills before it sorts, drops what is hidden and joins neighbours with equal settings into
 * batches. Layer and clip are state shared by the requests, so each group and clip that is begun
 * must be ended.
 */
#include "engine/draw/frame.h"

#include <SDL.h>

#include <bit>
#include <numbers>

#include "engine/draw/text.h"

namespace engine {

namespace {

constexpr int AnySharedPage = -1;       // for what needs only white
constexpr float LargeArea = 128 * 128;  // pixels that are worth a look at what they hide
constexpr size_t MostCovers = 16;

// Mirrored and unevenly scaled places count as upright, a quarter turn does not. The comparison
// with 0 is exact, so even a slight turn takes the way through polygon.
bool isUpright(const Place& p) { return p.right.y == 0 && p.up.x == 0; }

Box common(const Box& a, const Box& b) {
    return {{std::max(a.min.x, b.min.x), std::max(a.min.y, b.min.y)},
            {std::min(a.max.x, b.max.x), std::min(a.max.y, b.max.y)}};
}

// Boxes that merely touch count as empty. For boxes that lie apart common returns min beyond max,
// and if that holds on both axes areaOf is positive again, so emptiness has to be tested first.
bool isEmpty(const Box& b) { return b.min.x >= b.max.x || b.min.y >= b.max.y; }

bool covers(const Box& a, const Box& b) {
    return a.min.x <= b.min.x && a.min.y <= b.min.y && a.max.x >= b.max.x && a.max.y >= b.max.y;
}

float areaOf(const Box& b) { return b.size().x * b.size().y; }

void include(Box& b, Vec2 point) {
    b.min = {std::min(b.min.x, point.x), std::min(b.min.y, point.y)};
    b.max = {std::max(b.max.x, point.x), std::max(b.max.y, point.y)};
}

/// What margins shrink to when the area, in reference pixels, is too small for them.
float marginShrink(const Picture& p, Vec2 area) {
    // Margins of 20 and 20 in an area 30 wide give 30 / 40 = 0.75, so both still fit. The leading
    // 1 keeps margins from growing in large areas; the one inside avoids a division by zero.
    Vec2 margins = p.slice.min + p.slice.max;
    return std::min({1.f, area.x / std::max(1.f, margins.x), area.y / std::max(1.f, margins.y)});
}

/// How much larger than its viewBox a picture is shown in an area of reference pixels.
float stretch(const Picture& p, Vec2 area) {
    // The larger ratio wins, so that neither axis lacks detail: a 100 by 50 picture in 200 by 200
    // gives max(2, 4) = 4.
    return p.sliced ? marginShrink(p, area) : std::max(area.x / p.size.x, area.y / p.size.y);
}

}  // namespace

Frame::Frame(Atlas& atlas, Pictures& pictures, Fonts& fonts) : atlas_(atlas), pictures_(pictures), fonts_(fonts) {}

void Frame::resize(Vec2 pixels, float scale) {
    window_ = {{0, 0}, pixels};
    scale_ = scale;
    float unit = scale * PixelsPerUnit;
    // The world's origin is the middle of the window and its y points up, while pixels count down
    // from the upper left corner.
    toWindow_ = {{unit, 0}, {0, -unit}, pixels * .5f};
}

void Frame::begin(Colour background) {
    background_ = background;
    number_++;
    layer_ = order_ = 0;
    groups_.clear();
    clip_ = {window_, {}};
    clips_.clear();
    entries_.clear();
    pieces_.clear();
    corners_.clear();
    waiting_.clear();
    filling_ = false;
    // The last frame's marks become those to compare with, sorted because resting searches them by
    // halves. seen_ is cleared last, as the swap leaves it with the marks of the frame before
    // that.
    std::swap(seen_, seenBefore_);
    std::sort(seenBefore_.begin(), seenBefore_.end());
    seen_.clear();
}

void Frame::prepare(const Picture& picture, Vec2 referencePixels) {
    float scale = stretch(picture, referencePixels) * scale_;
    picture.source->version({scale, scale}, atlas_, number_);
}

// ---- what the Painter is told ------------------------------------------------------------------

void Frame::picture(const Picture& picture, const Place& place, const Box& area, float pixels, const Show& how) {
    if (how.grey < 1) show(picture, place, area, pixels, how, false);
    if (how.grey <= 0) return;
    Show grey = how;
    // Partial grey is a cross-fade: at 0.3 the coloured picture is drawn in full and the grey one
    // over it with 0.3 of its alpha. The colour must show through, so the grey one gives up solid,
    // which could make hideCovered drop the coloured one.
    if (how.grey < 1) grey.tint.a *= how.grey, grey.solid = false;
    show(picture, place, area, pixels, grey, true);
}

void Frame::show(const Picture& picture, const Place& place, const Box& area, float pixels, const Show& how,
                 bool grey) {
    Vec2 size = area.size();
    if (how.tint.a <= 0 || how.wedge <= 0 || size.x <= 0 || size.y <= 0 || isEmpty(how.part)) return;
    Sprite sprite{&picture, nullptr, toWindow_ * place, area, pixels, how};

    // natural is the picture's enlargement in reference pixels, and zoom is how many window pixels
    // one of those takes at the moment. The version is told both the scale at rest and the present
    // one, which may differ while the place is scaled.
    float natural = stretch(picture, size * pixels);
    float zoom = std::max(sprite.place.right.length(), sprite.place.up.length()) / pixels;
    sprite.version = &picture.source->version({natural * scale_, natural * zoom, grey}, atlas_, number_);
    if (sprite.version->ready()) return draw(sprite);
    // The empty entry keeps the picture's position in the drawing order. It stores the index that
    // the next push will fill, so it has to be added first. The clip is copied because the current
    // one may have changed by the time finish draws.
    entries_.push_back({layer_, order_, entries_.size(), 0, 0, int(waiting_.size())});
    waiting_.push_back({sprite, clip_});
}

void Frame::box(const Place& place, const Box& area, Colour colour) {
    if (colour.a <= 0) return;
    Vec2 white = atlas_.white().upperLeft;
    quad(toWindow_ * place, area, white, white, {AnySharedPage, premultiplied(colour), colour.a >= 1});
}

void Frame::text(const TextBlock& block, const Place& place, Vec2 upperLeft, Colour tint) {
    if (tint.a <= 0) return;
    Place settled = place;
    Vec2 corner = (toWindow_ * place)(upperLeft);
    // Text at rest moves to whole pixels: a corner at 10.3, 20.6 goes to 10, 21. The difference of
    // the two points, taken back to world units, shifts the origin and leaves the scale alone.
    if (isUpright(place) && resting(block.glyphs.get(), corner))
        settled.origin += toWindow_.inverse({std::round(corner.x), std::round(corner.y)}) - toWindow_.inverse(corner);
    drawText(*this, fonts_, block, settled, upperLeft, tint);
}

float Frame::sharpness(const Place& place) const {
    // Sizes rise in steps of 1.5, and each may be stretched by 15% before the next is taken. With
    // scale_ 1, text shown at 1.6 uses 1.5, because that reaches 1.725, and text shown at 2 uses
    // 2.25. Growing text thus needs few sizes of its letters, and shrunken text keeps scale_.
    float rest = scale_, shown = std::max(place.right.length(), place.up.length()) * toWindow_.right.x;
    while (rest * 1.15f < shown) rest *= 1.5f;
    return rest;
}

void Frame::letter(const AtlasPlace& from, const Place& place, const Box& area, Colour tint) {
    // The area's y points up and the page's y down, so the lower edge of one goes with the lower
    // edge of the other.
    quad(toWindow_ * place, area, {from.upperLeft.x, from.lowerRight.y}, {from.lowerRight.x, from.upperLeft.y},
         {from.page, premultiplied(tint)});
}

void Frame::triangles(const Picture* picture, std::span<const Corner> corners) {
    const Raster* raster = nullptr;
    if (picture && corners.size() >= 3) {
        // The first edge alone decides the scale for all triangles. rest is doubled or halved from
        // scale_ until it is at least the shown scale but less than twice that: from 1, a shown 3
        // gives 4 and 0.3 gives 0.5. The limit of scale_ / 64 ends the halving when the edge has
        // no length in the window.
        Vec2 inWindow = (corners[1].at - corners[0].at) * toWindow_.right.x;
        Vec2 inPicture = (corners[1].picture - corners[0].picture) * picture->size;
        float shown = inWindow.length() / std::max(1.f, inPicture.length()), rest = scale_;
        while (rest < shown) rest *= 2;
        while (rest >= shown * 2 && rest > scale_ / 64) rest /= 2;
        raster = &picture->source->version({rest, rest, false, true}, atlas_, number_).raster(atlas_);
        if (raster->parts.empty()) return;
    }
    for (size_t i = 0; i + 2 < corners.size(); i += 3) {
        Vertex triangle[3];
        for (int k = 0; k < 3; k++) {
            const Corner& c = corners[i + k];
            Vec2 at = toWindow_(c.at), page = atlas_.white().upperLeft;
            if (raster) page = raster->inPage(Vec2{c.picture.x, 1 - c.picture.y} * raster->size);
            triangle[k] = {at, premultiplied(c.colour), page};
        }
        // The corners already carry their colours. The paint is not marked opaque, so triangles
        // are blended and hide nothing in hideCovered.
        polygon(triangle, {raster ? raster->page : AnySharedPage, {}});
    }
}

void Frame::sort(int layer, int order) { layer_ = layer, order_ = order; }

void Frame::beginGroup(int layer, int order) {
    // The index marks where the group's entries begin; add joins no piece to an entry before it.
    // Layer and order restart at 0 because they count only within the group.
    groups_.push_back({entries_.size(), layer, order, layer_, order_});
    layer_ = order_ = 0;
}

void Frame::endGroup() {
    Group group = groups_.back();
    groups_.pop_back();
    // The inner order must be settled before the numbers that decide it are overwritten.
    // Afterwards the entries share one layer and order, and their sequence alone keeps them in
    // place as a block.
    sortFrom(group.first);
    for (size_t i = group.first; i < entries_.size(); i++)
        entries_[i].layer = group.layer, entries_[i].order = group.order;
    layer_ = group.outerLayer, order_ = group.outerOrder;
}

void Frame::beginClip(const Place& place, const Box& area) {
    // The whole clip is saved because cut can only narrow it: nested clips intersect, and endClip
    // could not widen them again.
    clips_.push_back(clip_);
    cut(toWindow_ * place, area);
}

void Frame::endClip() {
    clip_ = std::move(clips_.back());
    clips_.pop_back();
}

// ---- from there to pieces in the window --------------------------------------------------------

Frame::Tint Frame::premultiplied(Colour c) {
    // Half-transparent white becomes 128 in all four bytes, from 127.5 + 0.5. Clamping keeps a
    // part above 1 at 255 instead of letting it wrap around.
    auto byte = [](float part) { return uint8_t(clamp01(part) * 255 + .5f); };
    float a = clamp01(c.a);
    return {byte(c.r * a), byte(c.g * a), byte(c.b * a), byte(a)};
}

Box Frame::boundsOf(std::span<const Vertex> corners) {
    Box b{corners[0].at, corners[0].at};
    for (const Vertex& c : corners) include(b, c.at);
    return b;
}

Frame::Vertex Frame::between(const Vertex& a, const Vertex& b, float part) {
    auto mix = [&](uint8_t x, uint8_t y) { return uint8_t(lerp(float(x), float(y), part) + .5f); };
    Tint tint{mix(a.tint.r, b.tint.r), mix(a.tint.g, b.tint.g), mix(a.tint.b, b.tint.b), mix(a.tint.a, b.tint.a)};
    return {lerp(a.at, b.at, part), tint, lerp(a.page, b.page, part)};
}

/// Cuts an upright quad, given by its bounds and its corners clockwise from the upper left one.
void Frame::crop(Vertex* quad, const Box& from, const Box& to) {
    // A quad from x 100 to 228 with page 0 to 64 has 0.5 per pixel, so a cut at 164 starts at page
    // 32. Mirrored images work alike with a negative size. The box from must be the quad's present
    // bounds and not empty.
    Vec2 start = quad[0].page, whole = quad[2].page - start;
    Vec2 perPixel{whole.x / from.size().x, whole.y / from.size().y};
    Vec2 low = start + (to.min - from.min) * perPixel, high = start + (to.max - from.min) * perPixel;
    quad[0].at = to.min, quad[0].page = low;
    quad[1].at = {to.max.x, to.min.y}, quad[1].page = {high.x, low.y};
    quad[2].at = to.max, quad[2].page = high;
    quad[3].at = {to.min.x, to.max.y}, quad[3].page = {low.x, high.y};
}

void Frame::draw(const Sprite& s) {
    const Raster& raster = s.version->raster(atlas_);
    bool partial = !(s.show.part == Box{{0, 0}, {1, 1}}), turning = s.show.wedge < 1;
    if (!partial && !turning) return drawParts(s, raster);

    Clip outer = clip_;
    if (partial) cut(s.place, {s.area.at(s.show.part.min), s.area.at(s.show.part.max)});
    if (turning) {
        Vec2 middle = s.area.centre();
        float angle = s.show.wedge * 2 * std::numbers::pi_v<float>;
        Vec2 before{-std::cos(angle), std::sin(angle)};  // square to the hand that turns
        // Edges can only leave a convex shape, so a wedge beyond half a turn takes two passes: the
        // right half, then what remains on the left. The hand turns clockwise from the top. At
        // 0.25 before is (0, 1), which keeps the upper right quarter; at 0.75 it is (0, -1), which
        // adds the lower left quarter to the right half.
        Clip both = clip_;
        cutBeside(s.place, middle, {1, 0});
        if (s.show.wedge < .5f) cutBeside(s.place, middle, before);
        drawParts(s, raster);
        clip_ = std::move(both);
        if (s.show.wedge > .5f) {
            cutBeside(s.place, middle, {-1, 0});
            cutBeside(s.place, middle, before);
            drawParts(s, raster);
        }
    } else {
        drawParts(s, raster);
    }
    clip_ = std::move(outer);
}

void Frame::drawParts(const Sprite& s, const Raster& raster) {
    Vec2 corner = s.place({s.area.min.x, s.area.max.y}), size = s.area.size();
    bool rests = isUpright(s.place) && resting(s.picture, corner);
    if (s.picture->sliced) return drawSlices(s, raster, corner, rests);

    Place pixels{s.place.right * (size.x / raster.size.x), s.place.up * (-size.y / raster.size.y), corner};
    // This is the difference in size over the whole raster: 200 pixels shown at 200.6 are off by
    // 0.6 and get drawn one to one, while at 201.5 they are stretched.
    Vec2 misfit = (Vec2{pixels.right.x, pixels.up.y} - Vec2{1, 1}) * raster.size;
    bool exact = rests && std::abs(misfit.x) < 1 && std::abs(misfit.y) < 1;
    if (exact) pixels = {{1, 0}, {0, 1}, {std::round(corner.x), std::round(corner.y)}};
    Tint tint = premultiplied(s.show.tint);
    for (const Raster::Part& p : raster.parts)
        quad(pixels, p.area, raster.inPage(p.area.min), raster.inPage(p.area.max),
             {raster.page, tint, (p.opaque || s.show.solid) && tint.a == 255, exact});
}

void Frame::drawSlices(const Sprite& s, const Raster& raster, Vec2 corner, bool snapped) {
    const Box& slice = s.picture->slice;
    Vec2 size = s.area.size(), detail{raster.size.x / s.picture->size.x, raster.size.y / s.picture->size.y};
    // Converts margins into units of the area, after any shrinking. The middle takes what they
    // leave, which is nothing on an axis that forced them to shrink.
    float margin = marginShrink(*s.picture, size * s.pixels) / s.pixels;
    const Vec2 from[] = {{0, 0},
                         Vec2{slice.min.x, slice.max.y} * detail,
                         raster.size - Vec2{slice.max.x, slice.min.y} * detail,
                         raster.size};
    const Vec2 to[] = {
        {0, 0}, Vec2{slice.min.x, slice.max.y} * margin, size - Vec2{slice.max.x, slice.min.y} * margin, size};
    Place down{s.place.right, -s.place.up, corner};
    Tint tint = premultiplied(s.show.tint);
    for (const Raster::Part& p : raster.parts)
        for (int row = 0; row < 3; row++)
            for (int column = 0; column < 3; column++) {
                Box whole{{from[column].x, from[row].y}, {from[column + 1].x, from[row + 1].y}};
                Box seen = common(whole, p.area);
                // A cell without size, as a margin of 0 makes it, ends here too, before the
                // divisions by its size.
                if (isEmpty(seen)) continue;
                Vec2 start{to[column].x, to[row].y}, end{to[column + 1].x, to[row + 1].y};
                Vec2 stretch{(end.x - start.x) / whole.size().x, (end.y - start.y) / whole.size().y};
                Box area{start + (seen.min - whole.min) * stretch, start + (seen.max - whole.min) * stretch};
                // The middle begins and ends in the midst of its outer pixels: those beside them would smear over it.
                Vec2 centre = whole.centre(), half{column == 1 ? .5f : 0, row == 1 ? .5f : 0};
                // In a cell narrower than a pixel low would pass high, which std::clamp does not
                // allow, so both stop at the centre: from 10 to 10.4 both become 10.2.
                Vec2 low{std::min(whole.min.x + half.x, centre.x), std::min(whole.min.y + half.y, centre.y)};
                Vec2 high{std::max(whole.max.x - half.x, centre.x), std::max(whole.max.y - half.y, centre.y)};
                auto inside = [&](Vec2 v) {
                    return Vec2{std::clamp(v.x, low.x, high.x), std::clamp(v.y, low.y, high.y)};
                };
                quad(down, area, raster.inPage(inside(seen.min)), raster.inPage(inside(seen.max)),
                     {raster.page, tint, (p.opaque || s.show.solid) && tint.a == 255}, snapped);
            }
}

void Frame::quad(const Place& inWindow, const Box& area, Vec2 pageAtMin, Vec2 pageAtMax, const Paint& paint,
                 bool snapped) {
    Vec2 a = pageAtMin, b = pageAtMax;
    if (!isUpright(inWindow)) {
        Vec2 at[] = {inWindow(area.min), inWindow({area.max.x, area.min.y}), inWindow(area.max),
                     inWindow({area.min.x, area.max.y})};
        Vertex corners[] = {{at[0], paint.tint, {a.x, a.y}},
                            {at[1], paint.tint, {b.x, a.y}},
                            {at[2], paint.tint, {b.x, b.y}},
                            {at[3], paint.tint, {a.x, b.y}}};
        return polygon(corners, paint);
    }
    Box whole{inWindow(area.min), inWindow(area.max)};
    if (snapped)
        whole = {{std::round(whole.min.x), std::round(whole.min.y)},
                 {std::round(whole.max.x), std::round(whole.max.y)}};
    // Where an axis runs backwards, as y does from world to window, the page coordinates are
    // swapped along with the bounds, so each edge keeps its part of the image. crop needs the
    // corners to start at the upper left.
    if (whole.min.x > whole.max.x) std::swap(whole.min.x, whole.max.x), std::swap(a.x, b.x);
    if (whole.min.y > whole.max.y) std::swap(whole.min.y, whole.max.y), std::swap(a.y, b.y);
    Box seen = common(whole, clip_.window);
    if (isEmpty(seen)) return;
    Vertex corners[] = {{whole.min, paint.tint, {a.x, a.y}},
                        {{whole.max.x, whole.min.y}, paint.tint, {b.x, a.y}},
                        {whole.max, paint.tint, {b.x, b.y}},
                        {{whole.min.x, whole.max.y}, paint.tint, {a.x, b.y}}};
    if (!(seen == whole)) crop(corners, whole, seen);
    // Turned edges can leave any convex shape, so the quad goes on through polygon and is no
    // longer marked upright.
    if (!clip_.edges.empty()) return polygon(corners, paint);
    add(corners, paint, seen, true);
}

void Frame::polygon(std::span<const Vertex> corners, const Paint& paint) {
    Box bounds = boundsOf(corners);
    if (isEmpty(common(bounds, clip_.window))) return;
    if (clip_.edges.empty() && covers(clip_.window, bounds)) return add(corners, paint, bounds, false);

    std::vector<Edge> edges = clip_.edges;
    const Box& w = clip_.window;
    // The window joins as four more edges whose distance is 0 on the border and positive inside,
    // such as x - min.x on the left.
    edges.insert(edges.end(), {{1, 0, -w.min.x}, {-1, 0, w.max.x}, {0, 1, -w.min.y}, {0, -1, w.max.y}});
    std::vector<Vertex> rest(corners.begin(), corners.end()), cutOff;
    // Each edge cuts what the one before left. Between corners on different sides a new one is put
    // in: distances 3 and -1 place it at 3 / 4 of the way. The signs differ there, so a - b is not
    // 0. A polygon that is cut away entirely stays empty and fails the count below.
    for (const Edge& e : edges) {
        cutOff.clear();
        for (size_t i = 0; i < rest.size(); i++) {
            const Vertex &from = rest[i], &to = rest[(i + 1) % rest.size()];
            float a = e.distance(from.at), b = e.distance(to.at);
            if (a >= 0) cutOff.push_back(from);
            if ((a < 0) != (b < 0)) cutOff.push_back(between(from, to, a / (a - b)));
        }
        std::swap(rest, cutOff);
    }
    if (rest.size() >= 3) add(rest, paint, boundsOf(rest), false);
}

void Frame::add(std::span<const Vertex> corners, const Paint& paint, const Box& bounds, bool upright) {
    // While finish fills entries it sets their ranges itself, and a new entry here could move the
    // vector it is looping over.
    if (!filling_) {
        size_t first = groups_.empty() ? 0 : groups_.back().first;
        Entry* last = entries_.size() > first ? &entries_.back() : nullptr;
        // An entry is one unbroken run of pieces, so it can grow only if it ends where pieces_
        // ends. After endGroup has sorted, the last entry may hold an earlier run.
        bool joins = last && last->layer == layer_ && last->order == order_ && last->waiting < 0 &&
                     last->first + last->pieces == pieces_.size();
        if (!joins) last = &entries_.emplace_back(Entry{layer_, order_, entries_.size(), pieces_.size(), 0});
        last->pieces++;
    }
    pieces_.push_back({int(corners_.size()), int(corners.size()), paint, bounds, upright, false});
    corners_.insert(corners_.end(), corners.begin(), corners.end());
}

void Frame::cut(const Place& inWindow, const Box& area) {
    Vec2 corners[] = {inWindow(area.min), inWindow(area.max), inWindow({area.min.x, area.max.y}),
                      inWindow({area.max.x, area.min.y})};
    Box bounds{corners[0], corners[0]};
    for (Vec2 c : corners) include(bounds, c);
    clip_.window = common(clip_.window, bounds);
    // For an upright area the narrowed window says everything; a turned one needs its four sides
    // as well.
    if (isUpright(inWindow)) return;
    cutBeside(inWindow, area.min, {1, 0});
    cutBeside(inWindow, area.min, {0, 1});
    cutBeside(inWindow, area.max, {-1, 0});
    cutBeside(inWindow, area.max, {0, -1});
}

void Frame::cutBeside(const Place& inWindow, Vec2 point, Vec2 inwards) {
    // The border's direction is transformed and the normal taken square to it in the window,
    // because uneven scaling would tilt a transformed normal. The vector in only picks the side.
    // The normal's length does not matter, as polygon uses signs and ratios of distances.
    Vec2 along = inWindow.turn({-inwards.y, inwards.x}), in = inWindow.turn(inwards), at = inWindow(point);
    Vec2 normal{-along.y, along.x};
    if (normal.x * in.x + normal.y * in.y < 0) normal = -normal;
    clip_.edges.push_back({normal.x, normal.y, -(normal.x * at.x + normal.y * at.y)});
}

/// Whether something stands still, and so may be moved to whole pixels; what is in motion would jerk.
bool Frame::resting(const void* what, Vec2 corner) {
    auto mix = [](uint64_t a, uint64_t b) { return (a ^ b) * 0x9E3779B97F4A7C15u ^ (a >> 29); };
    uint64_t thing = mix(reinterpret_cast<uintptr_t>(what), 1);
    uint64_t place = mix(thing, uint64_t(std::bit_cast<uint32_t>(corner.x)) << 32 | std::bit_cast<uint32_t>(corner.y));
    auto wasSeen = [&](uint64_t mark) {
        seen_.push_back(uint32_t(mark >> 32));
        return std::binary_search(seenBefore_.begin(), seenBefore_.end(), seen_.back());
    };
    // Both calls must run, since each also leaves a mark for the next frame. Seen at the same
    // place means at rest, and so does not seen at all; known but elsewhere means in motion.
    bool known = wasSeen(thing), there = wasSeen(place);
    return there || !known;
}

// ---- from pieces to draw calls -----------------------------------------------------------------

void Frame::sortFrom(size_t first) {
    auto begin = entries_.begin() + long(first);
    auto earlier = [](const Entry& a, const Entry& b) {
        if (a.layer != b.layer) return a.layer < b.layer;
        return a.order != b.order ? a.order < b.order : a.sequence < b.sequence;
    };
    if (std::is_sorted(begin, entries_.end(), earlier)) return;
    std::sort(begin, entries_.end(), earlier);
    // The new positions become the sequence, so that a later sort under other layers keeps this
    // order among equals.
    for (size_t i = first; i < entries_.size(); i++) entries_[i].sequence = i;
}

void Frame::finish() {
    filling_ = true;
    for (Entry& e : entries_) {
        if (e.waiting < 0) continue;
        // The pieces go to the end of pieces_, but the entry that points to them has kept its
        // layer, order and sequence, so drawing late does not bring the picture to the front.
        e.first = pieces_.size();
        clip_ = std::move(waiting_[e.waiting].clip);
        draw(waiting_[e.waiting].sprite);
        e.pieces = pieces_.size() - e.first;
    }
    sortFrom(0);
    hideCovered();
    gather();
}

/// From front to back: leaves out what lies behind large opaque pieces and cuts off what reaches under them.
void Frame::hideCovered() {
    std::vector<Box> covering;
    for (auto e = entries_.rbegin(); e != entries_.rend(); ++e)
        for (size_t i = e->first + e->pieces; i-- > e->first;) {
            Piece& p = pieces_[i];
            Box seen = p.bounds;
            for (const Box& c : covering) {
                if (covers(c, seen)) p.hidden = true;
                // Only strips along a whole side are cut off, so that a rectangle remains: of y
                // from 0 to 100, a cover of full width from -10 to 40 leaves 40 to 100. The cuts
                // add up, so several covers can hide together what none hides alone.
                if (c.min.x <= seen.min.x && c.max.x >= seen.max.x) {
                    if (c.min.y <= seen.min.y) seen.min.y = std::max(seen.min.y, c.max.y);
                    if (c.max.y >= seen.max.y) seen.max.y = std::min(seen.max.y, c.min.y);
                } else if (c.min.y <= seen.min.y && c.max.y >= seen.max.y) {
                    if (c.min.x <= seen.min.x) seen.min.x = std::max(seen.min.x, c.max.x);
                    if (c.max.x >= seen.max.x) seen.max.x = std::min(seen.max.x, c.min.x);
                }
                if (p.hidden || isEmpty(seen)) break;
            }
            // Small or turned pieces are not cropped: they are dropped if a cover hides what the
            // cuts have left of them, and otherwise drawn whole.
            if (p.hidden || !p.upright || areaOf(p.bounds) < LargeArea) continue;
            if (isEmpty(seen)) {
                p.hidden = true;
                continue;
            }
            if (!(seen == p.bounds)) crop(&corners_[p.first], p.bounds, seen);
            p.bounds = seen;
            // The trimmed bounds are enough, since what was cut off lies under covers already
            // listed.
            if (p.paint.opaque && areaOf(seen) >= LargeArea && covering.size() < MostCovers) covering.push_back(seen);
        }
    // If one cover fills the window, every pixel is painted over and show can do without clearing.
    clear_ = std::none_of(covering.begin(), covering.end(), [&](const Box& c) { return covers(c, window_); });
}

void Frame::gather() {
    sorted_.clear();
    indices_.clear();
    batches_.clear();
    for (const Entry& e : entries_)
        for (size_t i = e.first; i < e.first + e.pieces; i++) {
            const Piece& p = pieces_[i];
            if (p.hidden) continue;
            Batch* last = batches_.empty() ? nullptr : &batches_.back();
            int page = p.paint.page;
            // Plain white follows the page of the batch before it if that is a shared one, so
            // boxes between letters need no batch of their own. This requires the white spot to be
            // at the same position on every shared page.
            if (page == AnySharedPage) page = last && atlas_.shared(last->page) ? last->page : 0;
            // Large pictures have their own page and so their own call anyway; others must be worth it.
            bool own = !atlas_.shared(page), smooth = !(own && p.paint.exact);
            // On a shared page an opaque piece leaves blending from 4 * 128 * 128 = 65536 pixels,
            // such as 256 by 256.
            bool blended = !p.paint.opaque || !(own || areaOf(p.bounds) >= 4 * LargeArea);
            if (!last || last->page != page || last->blended != blended || last->smooth != smooth)
                last = &batches_.emplace_back(
                    Batch{page, blended, smooth, int(sorted_.size()), 0, int(indices_.size()), 0});
            // A fan from the first corner fills a convex polygon: four corners give 0 1 2 and 0 2
            // 3. Indices count from the batch's first corner, where show starts its pointers, so
            // corners may grow only after this loop.
            for (int c = 2; c < p.corners; c++)
                for (int corner : {0, c - 1, c}) indices_.push_back(last->corners + corner);
            last->indices += 3 * (p.corners - 2);
            last->corners += p.corners;
            sorted_.insert(sorted_.end(), &corners_[p.first], &corners_[p.first] + p.corners);
        }
}

void Frame::show(SDL_Renderer* renderer) {
    // Colours are already multiplied by their alpha, so the source counts in full; SDL's usual
    // blending would multiply again and darken soft edges.
    static const SDL_BlendMode over =
        SDL_ComposeCustomBlendMode(SDL_BLENDFACTOR_ONE, SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA, SDL_BLENDOPERATION_ADD,
                                   SDL_BLENDFACTOR_ONE, SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA, SDL_BLENDOPERATION_ADD);
    if (clear_) {
        Tint colour = premultiplied(background_);
        SDL_SetRenderDrawColor(renderer, colour.r, colour.g, colour.b, 255);
        SDL_RenderClear(renderer);
    }
    for (const Batch& b : batches_) {
        SDL_Texture* texture = atlas_.texture(renderer, b.page);
        SDL_ScaleMode mode = b.smooth ? SDL_ScaleModeLinear : SDL_ScaleModeNearest, old;
        SDL_GetTextureScaleMode(texture, &old);
        if (mode != old) {
            SDL_RenderFlush(renderer);  // the new mode would hold for what waits, too
            SDL_SetTextureScaleMode(texture, mode);
        }
        SDL_SetTextureBlendMode(texture, b.blended ? over : SDL_BLENDMODE_NONE);
        // SDL picks positions, colours and page coordinates from one array, with a Vertex as the
        // stride. The cast relies on Tint having the same four bytes in the same order as
        // SDL_Color.
        const Vertex& first = sorted_[b.corner];
        SDL_RenderGeometryRaw(renderer, texture, &first.at.x, sizeof(Vertex),
                              reinterpret_cast<const SDL_Color*>(&first.tint), sizeof(Vertex), &first.page.x,
                              sizeof(Vertex), b.corners, &indices_[b.index], b.indices, sizeof(int));
    }
}

}  // namespace engine
