/*
 * Turns one frame's drawing calls into polygons in window pixels and has them drawn in sorted
 * order. begin() empties the lists, and then the drawing calls add polygons to batcher_, whose
 * clip they share, while addEntry() records each new run under the current layer and order. A
 * sprite whose raster isn't ready leaves an entry without polygons, which finish() fills before it
 * sorts the entries and passes their polygons on. A group sorts its own entries when it ends and
 * from then on counts as one layer and order. resize() has to come before the first frame, as all
 * positions go through toWindow_.
 */
#include "engine/draw/frame_painter.h"

#include <bit>
#include <chrono>
#include <numbers>
#include <utility>

#include "engine/draw/text.h"

namespace engine {

namespace {

/// Returns the factor by which nine-slice margins shrink when the area (in reference pixels) is too small for them.
float marginShrink(const Picture& p, Vec2 area) {
    Vec2 margins = p.slice.min + p.slice.max;
    // Margins of 40 in an area 20 wide give .5, so that they just fit. The 1 keeps them from
    // growing in a large area, and the max avoids a division by zero for a picture without
    // margins.
    return std::min({1.f, area.x / std::max(1.f, margins.x), area.y / std::max(1.f, margins.y)});
}

/// How much larger than its viewBox a picture is shown in an area of reference pixels.
float stretch(const Picture& p, Vec2 area) {
    // The larger ratio decides, so that neither axis is short of detail: a picture of 100 by 50 in
    // an area of 200 by 200 gives 4.
    return p.sliced ? marginShrink(p, area) : std::max(area.x / p.size.x, area.y / p.size.y);
}

}  // namespace

FramePainter::FramePainter(Atlas& atlas, Pictures& pictures, Fonts& fonts)
    : atlas_(atlas), pictures_(pictures), fonts_(fonts), batcher_(atlas) {}

void FramePainter::resize(Vec2 pixels, float scale) {
    window_ = {{0, 0}, pixels};
    scale_ = scale;
    float unit = scale * PixelsPerUnit;
    // The world has its origin in the middle of the window and y up, hence the negative axis. In a
    // window of 800 by 600, the point (0, 0) lands on (400, 300).
    toWindow_ = {{unit, 0}, {0, -unit}, pixels * .5f};
}

void FramePainter::begin(Colour background) {
    background_ = background;
    frame_++;
    layer_ = order_ = 0;
    groups_.clear();
    clips_.clear();
    entries_.clear();
    kept_ = 0;
    batcher_.begin(window_);
    waiting_.clear();
    // What was drawn in the last frame becomes the list that resting() looks up, and its binary
    // search needs it sorted.
    std::swap(seen_, seenBefore_);
    std::sort(seenBefore_.begin(), seenBefore_.end());
    seen_.clear();
}

void FramePainter::prepare(const Picture& picture, Vec2 referencePixels, bool soon) {
    float scale = stretch(picture, referencePixels) * scale_;
    const auto version = picture.source->version({scale, scale}, atlas_, frame_);
    // A picture that is shown soon must also be in its texture to count as done; for a spare one
    // it is enough to be ready.
    if (version->ready() && (!soon || atlas_.isUploaded(version->raster(atlas_).place))) return;
    if (soon)
        coming_.push_back(version);
    else
        spare_.emplace(version, picture.source);
}

// A version gets two calls before it is given up: the first moves it to olderSpare_, and the
// second discards it if it still isn't ready and hasn't been prepared again in between.
void FramePainter::discardUnused() {
    for (const auto& [version, source] : olderSpare_)
        if (!version->ready() && !spare_.contains(version)) source->discard(version);
    olderSpare_ = std::exchange(spare_, {});
}

void FramePainter::prepare(const TextBlock& block) { prepareText(fonts_, atlas_, block, scale_); }

void FramePainter::uploadPrepared(SDL_Renderer* renderer) {
    constexpr std::chrono::milliseconds MostTime{4};
    const auto start = std::chrono::steady_clock::now();
    // Drops from coming_ what nobody holds any more, what is uploaded already and what gets
    // uploaded now. The rest stays for a later frame, and preparing() stays true until then.
    std::erase_if(coming_, [&](const auto& coming) {
        const auto version = coming.lock();
        if (!version || (version->ready() && atlas_.isUploaded(version->raster(atlas_).place))) return true;
        // The time is checked between pictures and not during an upload, so the last one may
        // exceed the limit.
        if (!version->rasterised() || std::chrono::steady_clock::now() - start > MostTime) return false;
        // Asking for the texture of its page is what uploads the raster. One without parts has
        // nothing to upload, but is done as well.
        if (const Raster& raster = version->raster(atlas_); !raster.parts.empty())
            atlas_.texture(renderer, raster.place.page);
        return true;
    });
}

// ---- the Painter interface ---------------------------------------------------------------------

void FramePainter::picture(const Picture& picture, const Transform& transform, const Box& area, float pixels,
                           const PictureOptions& how) {
    // A partly grey picture is drawn twice, the grey one over the coloured one. With grey at .25
    // and a tint alpha of .8, the upper one gets an alpha of .2, and it can't be solid, as the
    // colours must show through.
    if (how.grey < 1) show(picture, transform, area, pixels, how, false);
    if (how.grey <= 0) return;
    PictureOptions grey = how;
    if (how.grey < 1) grey.tint.a *= how.grey, grey.solid = false;
    show(picture, transform, area, pixels, grey, true);
}

void FramePainter::show(const Picture& picture, const Transform& transform, const Box& area, float pixels,
                        const PictureOptions& how, bool grey) {
    Vec2 size = area.size();
    // Returns before a version is asked for, so that what can't be seen isn't rasterised.
    if (how.tint.a <= 0 || how.wedge <= 0 || size.x <= 0 || size.y <= 0 || isEmpty(how.part)) return;
    Sprite sprite{&picture, nullptr, toWindow_ * transform, area, pixels, how};

    float natural = stretch(picture, size * pixels);
    // Window pixels per reference pixel as shown at this moment. This equals scale_ unless the
    // transform enlarges or shrinks the picture beyond what `pixels` says.
    float zoom = std::max(sprite.transform.right.length(), sprite.transform.up.length()) / pixels;
    sprite.version = picture.source->version({natural * scale_, natural * zoom, grey}, atlas_, frame_);
    if (usesSubstitutes && !sprite.version->ready()) {
        auto substitute = picture.source->substitute(*sprite.version);
        const bool isOverlay = grey && how.grey < 1;  // the coloured picture is drawn already
        // Hands the right version to uploadPrepared(), since this frame does without it. With
        // neither a substitute nor a coloured picture below, the sprite waits for finish()
        // instead.
        if (substitute || isOverlay) coming_.push_back(sprite.version);
        if (!substitute && isOverlay) return;
        if (substitute) sprite.version = std::move(substitute);
    }
    if (sprite.version->ready()) {
        draw(sprite);
        return addEntry();
    }
    // Holds the sprite's place in the order while it has no polygons. The index is the one that
    // the sprite gets in the next line, and the clip is copied because it will have changed by the
    // time of finish().
    entries_.push_back({layer_, order_, entries_.size(), 0, 0, int(waiting_.size())});
    waiting_.push_back({sprite, batcher_.clip});
}

void FramePainter::box(const Transform& transform, const Box& area, Colour colour) {
    if (colour.a <= 0) return;
    Vec2 white = atlas_.white().upperLeft;
    // Both corners take the same white point of the atlas, so that only the colour shows.
    batcher_.quad(toWindow_ * transform, area, white, white, {Paint::AnySharedPage, Tint::of(colour), colour.a >= 1});
    addEntry();
}

void FramePainter::text(const TextBlock& block, const Transform& transform, Vec2 upperLeft, Colour tint) {
    if (tint.a <= 0) return;
    Transform settled = transform;
    Vec2 corner = (toWindow_ * transform)(upperLeft);
    // Moves the text to whole pixels: a corner at (10.4, 20.7) goes to (10, 21). The difference of
    // the two inverses turns this shift into world units, which the origin is in.
    if (isAxisAligned(transform) && resting(block.glyphs.get(), corner))
        settled.origin += toWindow_.inverse({std::round(corner.x), std::round(corner.y)}) - toWindow_.inverse(corner);
    drawText(*this, fonts_, block, settled, upperLeft, tint);
}

float FramePainter::sharpness(const Transform& transform) const {
    // Grows in steps of 1.5 and tolerates 15 % of enlargement, so that a slowly growing text keeps
    // the same value for many frames. With scale_ at 1, a text shown at 2 gets 2.25. The result is
    // never below scale_.
    float rest = scale_, shown = std::max(transform.right.length(), transform.up.length()) * toWindow_.right.x;
    while (rest * 1.15f < shown) rest *= 1.5f;
    return rest;
}

void FramePainter::letter(const AtlasRegion& from, const Transform& transform, const Box& area, Colour tint) {
    // The area has y up and the atlas y down, so the area's lower left corner takes the region's
    // left and lower edges. Otherwise letters would stand on their heads.
    batcher_.quad(toWindow_ * transform, area, {from.upperLeft.x, from.lowerRight.y},
                  {from.lowerRight.x, from.upperLeft.y}, {from.page, Tint::of(tint)});
    addEntry();
}

void FramePainter::triangles(const Picture* picture, std::span<const MeshVertex> corners) {
    const Raster* raster = nullptr;
    if (picture && corners.size() >= 3) {
        // The largest one decides, or a particle that has shrunk would blur all others.
        auto edge = [&](size_t i) { return corners[i + 1].at - corners[i].at; };
        // Compares just the first edge of each triangle, which stands for its size.
        size_t largest = 0;
        for (size_t i = 3; i + 2 < corners.size(); i += 3)
            if (edge(i).length() > edge(largest).length()) largest = i;
        Vec2 inWindow = edge(largest) * toWindow_.right.x;
        Vec2 inPicture = (corners[largest + 1].picture - corners[largest].picture) * picture->size;
        // Window pixels per unit of the picture along that edge. The loops round it up to scale_
        // times a power of two, so that few versions are needed: with scale_ at 1, 3 becomes 4 and
        // .3 becomes .5. Halving ends at a 64th of scale_.
        float shown = inWindow.length() / std::max(1.f, inPicture.length()), rest = scale_;
        while (rest < shown) rest *= 2;
        while (rest >= shown * 2 && rest > scale_ / 64) rest /= 2;
        raster = &picture->source->version({rest, rest, false, true}, atlas_, frame_)->raster(atlas_);
        if (raster->parts.empty()) return;
    }
    // One or two corners left over at the end are ignored.
    for (size_t i = 0; i + 2 < corners.size(); i += 3) {
        Vertex triangle[3];
        for (int k = 0; k < 3; k++) {
            const MeshVertex& c = corners[i + k];
            Vec2 at = toWindow_(c.at), page = atlas_.white().upperLeft;
            // Mesh corners give their place in the picture from 0 to 1 with y up, whereas a raster
            // counts pixels from the top.
            if (raster) page = raster->inPage(Vec2{c.picture.x, 1 - c.picture.y} * raster->size);
            triangle[k] = {at, Tint::of(c.colour), page};
        }
        batcher_.polygon(triangle, {raster ? raster->place.page : Paint::AnySharedPage, {}});
    }
    addEntry();
}

void FramePainter::sort(int layer, int order) { layer_ = layer, order_ = order; }

void FramePainter::beginGroup(int layer, int order) {
    // Remembers where the group's entries start and what to return to. Inside, layer and order
    // start from 0 again, independent of those outside.
    groups_.push_back({entries_.size(), layer, order, layer_, order_});
    layer_ = order_ = 0;
}

void FramePainter::endGroup() {
    Group group = groups_.back();
    groups_.pop_back();
    // Has to come before the loop, which overwrites the inner layers and orders. Afterwards only
    // the sequence keeps the group's entries in their order.
    sortFrom(group.first);
    for (size_t i = group.first; i < entries_.size(); i++)
        entries_[i].layer = group.layer, entries_[i].order = group.order;
    layer_ = group.outerLayer, order_ = group.outerOrder;
}

void FramePainter::beginClip(const Transform& transform, const Box& area) {
    // Cuts the clip that is in force further, so that a nested clip can only get smaller.
    // endClip() brings back the saved one, so the calls must come in pairs.
    clips_.push_back(batcher_.clip);
    batcher_.clip.cut(toWindow_ * transform, area);
}

void FramePainter::endClip() {
    batcher_.clip = std::move(clips_.back());
    clips_.pop_back();
}

// ---- from sprites to polygons ------------------------------------------------------------------

void FramePainter::draw(const Sprite& s) {
    const Raster& raster = s.version->raster(atlas_);
    bool partial = !(s.show.part == Box{{0, 0}, {1, 1}}), turning = s.show.wedge < 1;
    if (!partial && !turning) return drawParts(s, raster);

    // `clip` refers to the batcher's own clip, while `outer` is a copy to restore at the end.
    PolygonBatcher::Clip &clip = batcher_.clip, outer = clip;
    if (partial) clip.cut(s.transform, {s.area.at(s.show.part.min), s.area.at(s.show.part.max)});
    if (turning) {
        Vec2 middle = s.area.centre();
        float angle = s.show.wedge * 2 * std::numbers::pi_v<float>;
        Vec2 before{-std::cos(angle), std::sin(angle)};  // the normal of the wedge's moving edge
        // Taken after the cut to the part, so that the second half of a large wedge keeps that cut
        // but not the one of the first half.
        PolygonBatcher::Clip both = clip;
        clip.cutBeside(s.transform, middle, {1, 0});
        // Straight cuts leave only convex shapes, and a wedge above a half isn't convex. So .75 is
        // drawn as a full half and then a quarter on the other side, while .25 is the half with
        // one more cut.
        if (s.show.wedge < .5f) clip.cutBeside(s.transform, middle, before);
        drawParts(s, raster);
        clip = std::move(both);
        if (s.show.wedge > .5f) {
            clip.cutBeside(s.transform, middle, {-1, 0});
            clip.cutBeside(s.transform, middle, before);
            drawParts(s, raster);
        }
    } else {
        drawParts(s, raster);
    }
    clip = std::move(outer);
}

void FramePainter::drawParts(const Sprite& s, const Raster& raster) {
    Vec2 corner = s.transform({s.area.min.x, s.area.max.y}), size = s.area.size();
    // A wedge above a half comes here twice in a frame. Both calls get the same answer, since
    // resting() looks only at the last frame's marks.
    bool rests = isAxisAligned(s.transform) && resting(s.picture, corner);
    // Rotated parts would show seams between them.
    std::span<const Raster::Part> parts = raster.parts;
    if (!isAxisAligned(s.transform) && !parts.empty()) parts = {&raster.seen, 1};
    if (s.picture->sliced) return drawSlices(s, raster, parts, corner, rests);

    // From raster pixels, counted down from the upper left corner, to window pixels.
    Transform pixels{s.transform.right * (size.x / raster.size.x), s.transform.up * (-size.y / raster.size.y), corner};
    // How many window pixels wider and higher the picture would be than its raster. A raster 200
    // wide that should cover 201 pixels gives 1, and is then drawn 200 wide, texel for pixel.
    Vec2 misfit = (Vec2{pixels.right.x, pixels.up.y} - Vec2{1, 1}) * raster.size;
    bool exact = rests && std::abs(misfit.x) < 1.5f && std::abs(misfit.y) < 1.5f;  // a pixel off is better than blur
    if (exact) pixels = {{1, 0}, {0, 1}, {std::round(corner.x), std::round(corner.y)}};
    Tint tint = Tint::of(s.show.tint);
    for (const Raster::Part& p : parts) {
        Paint paint{raster.place.page, tint, (p.opaque || s.show.solid) && tint.a == 255, exact};
        batcher_.quad(pixels, p.area, raster.inPage(p.area.min), raster.inPage(p.area.max), paint);
        if (s.show.endless) drawBeyond(p, pixels, raster, paint);
    }
}

/// Where the part touches the picture's edge, stretches its edge pixels over the rest of the window.
void FramePainter::drawBeyond(const Raster::Part& part, const Transform& pixels, const Raster& raster,
                              const Paint& paint) {
    // `from` and `to` say which raster pixels to cover, even outside the picture, and the other
    // two where the colour is taken from.
    struct Stretch {
        float from, to, pageFrom, pageTo;
    };
    // Width plus height is no less than the window's diagonal, so this reaches across it from any
    // point inside. The smaller scale gives the longer distance in raster pixels.
    float far = (window_.size().x + window_.size().y) / std::min(pixels.right.length(), pixels.up.length());
    auto stretches = [&](float Vec2::* axis) {
        float first = part.area.min.*axis, last = part.area.max.*axis, end = raster.size.*axis;
        std::vector<Stretch> all{{first, last, first, last}};
        // Half a pixel inside is the centre of the edge pixel, where no neighbour in the atlas
        // mixes in. At the end of a raster 64 wide this is 63.5.
        if (first == 0) all.push_back({-far, 0, .5f, .5f});
        if (last == end) all.push_back({end, end + far, end - .5f, end - .5f});
        return all;
    };
    // Combines the stretches of both axes, which covers the corners too. A part that fills the
    // whole picture gives 3 by 3 areas, of which the part itself is left out; one that touches no
    // edge gives none.
    for (const Stretch& x : stretches(&Vec2::x))
        for (const Stretch& y : stretches(&Vec2::y))
            if (Box area{{x.from, y.from}, {x.to, y.to}}; !(area == part.area))
                batcher_.quad(pixels, area, raster.inPage({x.pageFrom, y.pageFrom}),
                              raster.inPage({x.pageTo, y.pageTo}), paint);
}

void FramePainter::drawSlices(const Sprite& s, const Raster& raster, std::span<const Raster::Part> parts, Vec2 corner,
                              bool snapped) {
    const Box& slice = s.picture->slice;
    Vec2 size = s.area.size(), detail{raster.size.x / s.picture->size.x, raster.size.y / s.picture->size.y};
    // Units of the area per unit of the picture, for the margins alone.
    float margin = marginShrink(*s.picture, size * s.pixels) / s.pixels;
    // The cuts in the raster, from the upper left. As y runs down here, the upper margin,
    // slice.max.y, comes first. A picture 100 wide with margins of 10 and 20, rasterised 200 wide,
    // is cut at 0, 20, 160 and 200.
    const Vec2 from[] = {{0, 0},
                         Vec2{slice.min.x, slice.max.y} * detail,
                         raster.size - Vec2{slice.max.x, slice.min.y} * detail,
                         raster.size};
    // The same cuts in the area. If that is 300 wide and `margin` is 1, they are at 0, 10, 280 and
    // 300, so only the middle stretches.
    const Vec2 to[] = {
        {0, 0}, Vec2{slice.min.x, slice.max.y} * margin, size - Vec2{slice.max.x, slice.min.y} * margin, size};
    Transform down{s.transform.right, -s.transform.up, corner};
    Tint tint = Tint::of(s.show.tint);
    for (const Raster::Part& p : parts)
        for (int row = 0; row < 3; row++)
            for (int column = 0; column < 3; column++) {
                Box whole{{from[column].x, from[row].y}, {from[column + 1].x, from[row + 1].y}};
                Box seen = intersection(whole, p.area);
                // A part needn't reach into each slice. This also skips slices without any width
                // or height, by which the stretch below would divide.
                if (isEmpty(seen)) continue;
                Vec2 start{to[column].x, to[row].y}, end{to[column + 1].x, to[row + 1].y};
                Vec2 stretch{(end.x - start.x) / whole.size().x, (end.y - start.y) / whole.size().y};
                Box area{start + (seen.min - whole.min) * stretch, start + (seen.max - whole.min) * stretch};
                // Inset the middle slice by half a texel, or the neighbouring texels would bleed into it.
                Vec2 centre = whole.centre(), half{column == 1 ? .5f : 0, row == 1 ? .5f : 0};
                // The centre keeps low from passing high in a slice thinner than a texel, as
                // clamp() requires. From 10 to 10.6, both become 10.3 instead of 10.5 and 10.1.
                Vec2 low{std::min(whole.min.x + half.x, centre.x), std::min(whole.min.y + half.y, centre.y)};
                Vec2 high{std::max(whole.max.x - half.x, centre.x), std::max(whole.max.y - half.y, centre.y)};
                auto inside = [&](Vec2 v) {
                    return Vec2{std::clamp(v.x, low.x, high.x), std::clamp(v.y, low.y, high.y)};
                };
                batcher_.quad(down, area, raster.inPage(inside(seen.min)), raster.inPage(inside(seen.max)),
                              {raster.place.page, tint, (p.opaque || s.show.solid) && tint.a == 255}, snapped);
            }
}

/// Returns whether something has not moved since the last frame. Only then is it snapped to pixels, or it would jitter.
bool FramePainter::resting(const void* what, Vec2 corner) {
    auto mix = [](uint64_t a, uint64_t b) { return (a ^ b) * 0x9E3779B97F4A7C15u ^ (a >> 29); };
    uint64_t thing = mix(reinterpret_cast<uintptr_t>(what), 1);
    // Both coordinates go in bit by bit, so the slightest movement gives another mark.
    uint64_t transform =
        mix(thing, uint64_t(std::bit_cast<uint32_t>(corner.x)) << 32 | std::bit_cast<uint32_t>(corner.y));
    auto wasSeen = [&](uint64_t mark) {
        seen_.push_back(uint32_t(mark >> 32));
        return std::binary_search(seenBefore_.begin(), seenBefore_.end(), seen_.back());
    };
    // Both calls are needed in any case, as they also record the marks for the next frame. Joined
    // by || in one expression, the second could be skipped.
    bool known = wasSeen(thing), there = wasSeen(transform);
    // What is new counts as resting, so that it is sharp from its first frame. If it then moves
    // from (10, 10) to (12, 10), it is known but wasn't there, and counts as moving until it stays
    // for a frame.
    return there || !known;
}

// ---- order -------------------------------------------------------------------------------------

/// Adds the new polygons to the last entry if it has the same layer and order, or else to a new entry.
void FramePainter::addEntry() {
    // Entries before groupStart lie outside the open group. Polygons added to one of them would
    // escape the group's sorting.
    size_t first = kept_, groupStart = groups_.empty() ? 0 : groups_.back().first;
    kept_ = batcher_.count();
    // Nothing was added, for example because the clip left nothing over.
    if (first == kept_) return;
    if (entries_.size() > groupStart) {
        Entry& last = entries_.back();
        // A waiting entry can't take polygons, since finish() overwrites its range. The ends must
        // meet too, because after a group was sorted, the last entry needn't hold the newest
        // polygons.
        if (last.layer == layer_ && last.order == order_ && last.waiting < 0 && last.end == first) {
            last.end = kept_;
            return;
        }
    }
    entries_.push_back({layer_, order_, entries_.size(), first, kept_});
}

void FramePainter::sortFrom(size_t first) {
    auto begin = entries_.begin() + long(first);
    auto earlier = [](const Entry& a, const Entry& b) {
        if (a.layer != b.layer) return a.layer < b.layer;
        return a.order != b.order ? a.order < b.order : a.sequence < b.sequence;
    };
    if (std::is_sorted(begin, entries_.end(), earlier)) return;
    std::sort(begin, entries_.end(), earlier);
    // When an outer group or finish() sorts again, these entries may all share one layer and
    // order. Without new numbers, that would bring back the order in which they were drawn.
    for (size_t i = first; i < entries_.size(); i++) entries_[i].sequence = i;
}

void FramePainter::finish() {
    for (Entry& e : entries_) {
        if (e.waiting < 0) continue;
        // The polygons come last in the batcher, but the entry still has the layer, order and
        // sequence from when the sprite was drawn, so they are sorted into that place.
        e.first = batcher_.count();
        batcher_.clip = std::move(waiting_[e.waiting].clip);
        draw(waiting_[e.waiting].sprite);
        e.end = batcher_.count();
    }
    sortFrom(0);
    // Lists the polygons by index in the order of their entries, so that the polygons themselves
    // needn't be moved for sorting.
    sorted_.clear();
    for (const Entry& e : entries_)
        for (size_t i = e.first; i < e.end; i++) sorted_.push_back(i);
    batcher_.gather(sorted_, background_);
}

}  // namespace engine
