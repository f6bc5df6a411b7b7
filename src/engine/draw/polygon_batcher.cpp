/*
 * Turns a frame's polygons into a few vertex lists for SDL. The calls go begin, then quad and
 * polygon with changes to clip between them, then gather, then show. Adding clips a polygon at
 * once and gives what is left the next number; gather takes these numbers from back to front,
 * drops what large opaque quads hide, links the rest into batches and copies their corners into
 * frame_. It crops and links the polygons in place, so begin must come before the next gather.
 * Show reads the finished frame and leaves it unchanged.
 */
#include "engine/draw/polygon_batcher.h"

#include <SDL.h>

namespace engine {

namespace {

constexpr float LargeArea = 128 * 128;  // in pixels; smaller polygons are not used for occlusion culling
constexpr size_t MostCovers = 16;
// How far back addToBatch looks, so that the search stays short in a frame with many batches.
constexpr size_t MostBatchesBack = 12;

bool covers(const Box& a, const Box& b) {
    return a.min.x <= b.min.x && a.min.y <= b.min.y && a.max.x >= b.max.x && a.max.y >= b.max.y;
}

float areaOf(const Box& b) { return b.size().x * b.size().y; }

void include(Box& b, Vec2 point) {
    b.min = {std::min(b.min.x, point.x), std::min(b.min.y, point.y)};
    b.max = {std::max(b.max.x, point.x), std::max(b.max.y, point.y)};
}

Box boundsOf(std::span<const Vertex> corners) {
    Box b{corners[0].at, corners[0].at};
    for (const Vertex& c : corners) include(b, c.at);
    return b;
}

// The point that lies `part` of the way from a to b. Adding .5 rounds to the nearest byte: halfway
// from 0 to 255 is 128.
Vertex between(const Vertex& a, const Vertex& b, float part) {
    auto mix = [&](uint8_t x, uint8_t y) { return uint8_t(lerp(float(x), float(y), part) + .5f); };
    Tint tint{mix(a.tint.r, b.tint.r), mix(a.tint.g, b.tint.g), mix(a.tint.b, b.tint.b), mix(a.tint.a, b.tint.a)};
    return {lerp(a.at, b.at, part), tint, lerp(a.page, b.page, part)};
}

/// Cuts an upright quad, given by its bounds and its corners clockwise from the upper left one.
void crop(Vertex* quad, const Box& from, const Box& to) {
    // Texture coordinates move in proportion: if 100 pixels show 0 to .5 of the page, a cut at
    // pixel 25 moves the left side to 25 * .005 = .125. The quad must have a width and a height,
    // as both are divisors.
    Vec2 start = quad[0].page, whole = quad[2].page - start;
    Vec2 perPixel{whole.x / from.size().x, whole.y / from.size().y};
    Vec2 low = start + (to.min - from.min) * perPixel, high = start + (to.max - from.min) * perPixel;
    quad[0].at = to.min, quad[0].page = low;
    quad[1].at = {to.max.x, to.min.y}, quad[1].page = {high.x, low.y};
    quad[2].at = to.max, quad[2].page = high;
    quad[3].at = {to.min.x, to.max.y}, quad[3].page = {low.x, high.y};
}

/// Adapts a polygon to SDL's software renderer, which needs straight alpha and whole pixels.
void fitToCopying(std::span<Vertex> corners, const Paint& paint, Vec2 pixel) {
    for (Vertex& v : corners) {
        unpremultiply(&v.tint.r, 1);
        v.at = {std::round(v.at.x), std::round(v.at.y)};
    }
    if (corners.size() != 4 || paint.page == Paint::AnySharedPage) return;
    // A source narrower than one texel would be rounded to nothing.
    for (float Vec2::* axis : {&Vec2::x, &Vec2::y}) {
        float from = corners[0].page.*axis, size = pixel.*axis;
        if (std::abs(corners[2].page.*axis - from) >= size) continue;
        // Widens the source to the whole texel in which it starts: with texels of .01, a source
        // from .023 to .026 becomes .02 to .03.
        float start = std::floor(from / size) * size;
        for (Vertex& v : corners) v.page.*axis = v.at.*axis == corners[0].at.*axis ? start : start + size;
    }
}

}  // namespace

// Alpha is clamped before it is multiplied in. White with an alpha of .5 becomes 128 in all four
// bytes.
Tint Tint::of(Colour c) {
    auto byte = [](float part) { return uint8_t(clamp01(part) * 255 + .5f); };
    float a = clamp01(c.a);
    return {byte(c.r * a), byte(c.g * a), byte(c.b * a), byte(a)};
}

// Scaled and mirrored transforms pass too. A quarter turn doesn't, and is handled like any other
// rotation.
bool isAxisAligned(const Transform& p) { return p.right.y == 0 && p.up.x == 0; }

bool isEmpty(const Box& b) { return b.min.x >= b.max.x || b.min.y >= b.max.y; }

// For boxes that lie apart, min exceeds max, which isEmpty recognises: 0..10 and 20..30 give
// 20..10.
Box intersection(const Box& a, const Box& b) {
    return {{std::max(a.min.x, b.min.x), std::max(a.min.y, b.min.y)},
            {std::min(a.max.x, b.max.x), std::min(a.max.y, b.max.y)}};
}

// Earlier cuts stay in force, so nested areas intersect. To get the wider clip back, the caller
// needs a copy of it.
void PolygonBatcher::Clip::cut(const Transform& inWindow, const Box& area) {
    Vec2 corners[] = {inWindow(area.min), inWindow(area.max), inWindow({area.min.x, area.max.y}),
                      inWindow({area.max.x, area.min.y})};
    Box bounds{corners[0], corners[0]};
    for (Vec2 c : corners) include(bounds, c);
    // The bounds are all that an unrotated area needs. For a rotated one they are a rough cut,
    // refined by one edge for each side.
    window = intersection(window, bounds);
    if (isAxisAligned(inWindow)) return;
    cutBeside(inWindow, area.min, {1, 0});
    cutBeside(inWindow, area.min, {0, 1});
    cutBeside(inWindow, area.max, {-1, 0});
    cutBeside(inWindow, area.max, {0, -1});
}

void PolygonBatcher::Clip::cutBeside(const Transform& inWindow, Vec2 point, Vec2 inwards) {
    Vec2 along = inWindow.direction({-inwards.y, inwards.x}), in = inWindow.direction(inwards), at = inWindow(point);
    // Built from the side itself, because a skewed or unevenly scaled transform doesn't keep
    // `inwards` at a right angle to it. Whether this normal points in or out depends on mirroring;
    // it must point in, since negative distances are cut away.
    Vec2 normal{-along.y, along.x};
    if (normal.x * in.x + normal.y * in.y < 0) normal = -normal;
    // Makes the distance 0 at the point: for a normal of (1, 0) at x = 50, start is -50, so x = 60
    // gives 10 and x = 40 gives -10. The normal isn't of unit length, so distances are good for
    // signs and ratios, not as pixels.
    edges.push_back({normal.x, normal.y, -(normal.x * at.x + normal.y * at.y)});
}

void PolygonBatcher::begin(const Box& window) {
    window_ = window;
    clip = {window, {}};
    polygons_.clear();
    corners_.clear();
}

void PolygonBatcher::quad(const Transform& inWindow, const Box& area, Vec2 pageAtMin, Vec2 pageAtMax,
                          const Paint& paint, bool snapped) {
    Vec2 a = pageAtMin, b = pageAtMax;
    if (!isAxisAligned(inWindow)) {
        Vec2 at[] = {inWindow(area.min), inWindow({area.max.x, area.min.y}), inWindow(area.max),
                     inWindow({area.min.x, area.max.y})};
        Vertex corners[] = {{at[0], paint.tint, {a.x, a.y}},
                            {at[1], paint.tint, {b.x, a.y}},
                            {at[2], paint.tint, {b.x, b.y}},
                            {at[3], paint.tint, {a.x, b.y}}};
        return polygon(corners, paint);
    }
    Box whole{inWindow(area.min), inWindow(area.max)};
    // Rounded before clipping, so that the clip doesn't shift the picture. An area that rounds to
    // no width or height is dropped below.
    if (snapped)
        whole = {{std::round(whole.min.x), std::round(whole.min.y)},
                 {std::round(whole.max.x), std::round(whole.max.y)}};
    // A mirrored area swaps its sides together with their texture coordinates. The picture stays
    // mirrored, while corner 0 becomes the upper left one, as crop needs.
    if (whole.min.x > whole.max.x) std::swap(whole.min.x, whole.max.x), std::swap(a.x, b.x);
    if (whole.min.y > whole.max.y) std::swap(whole.min.y, whole.max.y), std::swap(a.y, b.y);
    Box seen = intersection(whole, clip.window);
    if (isEmpty(seen)) return;
    Vertex corners[] = {{whole.min, paint.tint, {a.x, a.y}},
                        {{whole.max.x, whole.min.y}, paint.tint, {b.x, a.y}},
                        {whole.max, paint.tint, {b.x, b.y}},
                        {{whole.min.x, whole.max.y}, paint.tint, {a.x, b.y}}};
    if (!(seen == whole)) crop(corners, whole, seen);
    // A rotated edge can cut a corner off, so the result no longer counts as upright. Upright
    // quads are the ones that hideCovered may crop or use as covers.
    if (!clip.edges.empty()) return polygon(corners, paint);
    add(corners, paint, seen, true);
}

void PolygonBatcher::polygon(std::span<const Vertex> corners, const Paint& paint) {
    Box bounds = boundsOf(corners);
    if (isEmpty(intersection(bounds, clip.window))) return;
    if (clip.edges.empty() && covers(clip.window, bounds)) return add(corners, paint, bounds, false);

    std::vector<Edge> edges = clip.edges;
    const Box& w = clip.window;
    edges.insert(edges.end(), {{1, 0, -w.min.x}, {-1, 0, w.max.x}, {0, 1, -w.min.y}, {0, -1, w.max.y}});
    std::vector<Vertex> rest(corners.begin(), corners.end()), cutOff;
    // Each edge cuts what the edges before it have left. Corners inside stay, and a new one is
    // added where a side crosses the edge: distances of 3 and -1 put it at 3 / (3 + 1) = .75 of
    // the way. The divisor can't be zero, as exactly one of the two is negative.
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
    // A polygon can still lie outside a rotated edge although its bounds meet the window; then too
    // few corners remain for a triangle.
    if (rest.size() >= 3) add(rest, paint, boundsOf(rest), false);
}

// The polygon's number is its index here. One that was clipped away gets none, so count() shows
// whether a call has added something.
void PolygonBatcher::add(std::span<const Vertex> corners, const Paint& paint, const Box& bounds, bool upright) {
    polygons_.push_back({int(corners_.size()), int(corners.size()), paint, bounds, upright, false});
    corners_.insert(corners_.end(), corners.begin(), corners.end());
}

/// Occlusion culling, from front to back: drops or crops the polygons that large opaque ones hide. Returns whether one
/// of these covers the whole window.
bool PolygonBatcher::hideCovered(std::span<const size_t> order) {
    std::vector<Box> covering;
    for (size_t i = order.size(); i-- > 0;) {
        Polygon& p = polygons_[order[i]];
        Box seen = p.bounds;
        for (const Box& c : covering) {
            if (covers(c, seen)) p.hidden = true;
            // A cover at least as wide as the visible part can shorten it from above or below:
            // 0..300 behind a cover at 200..400 leaves 0..200. A strip across the middle changes
            // nothing, since the rest wouldn't be one box.
            if (c.min.x <= seen.min.x && c.max.x >= seen.max.x) {
                if (c.min.y <= seen.min.y) seen.min.y = std::max(seen.min.y, c.max.y);
                if (c.max.y >= seen.max.y) seen.max.y = std::min(seen.max.y, c.min.y);
            } else if (c.min.y <= seen.min.y && c.max.y >= seen.max.y) {
                if (c.min.x <= seen.min.x) seen.min.x = std::max(seen.min.x, c.max.x);
                if (c.max.x >= seen.max.x) seen.max.x = std::min(seen.max.x, c.min.x);
            }
            if (p.hidden || isEmpty(seen)) break;
        }
        // Small polygons and those that aren't upright are dropped whole or left as they are; crop
        // needs an upright quad.
        if (p.hidden || !p.upright || areaOf(p.bounds) < LargeArea) continue;
        if (isEmpty(seen)) {
            p.hidden = true;
            continue;
        }
        if (!(seen == p.bounds)) crop(&corners_[p.first], p.bounds, seen);
        p.bounds = seen;
        // Added after its own test, so that a polygon is compared just with those in front of it.
        if (p.paint.opaque && areaOf(seen) >= LargeArea && covering.size() < MostCovers) covering.push_back(seen);
    }
    // One box has to cover the window alone. Two halves that fill it together still leave it to be
    // cleared.
    return std::ranges::any_of(covering, [&](const Box& c) { return covers(c, window_); });
}

bool PolygonBatcher::overlaps(const Batch& batch, const Box& area) const {
    const auto meet = [&](const Box& b) { return !isEmpty(intersection(area, b)); };
    if (!meet(batch.bounds)) return false;
    for (int i = batch.firstPolygon; i >= 0; i = polygons_[i].next)
        if (meet(polygons_[i].bounds)) return true;
    return false;
}

/// Adds the polygon to the last batch that suits it, unless it would then be behind what it covers. So a list whose
/// rows mix pictures from several pages needs only a few draw calls.
void PolygonBatcher::addToBatch(int number) {
    Polygon& p = polygons_[number];
    const bool onAnyPage = p.paint.page == Paint::AnySharedPage;
    // Copying a pixel is far cheaper than blending it, and an aligned one needs no filter. Large pictures have their
    // own page and draw call anyway. Others must be large enough to justify an extra call.
    const bool own = !onAnyPage && !atlas_.shared(p.paint.page);
    // An exact picture is worth a call from 8192 pixels, others from 65536. Below that, opaque and
    // exact ones are blended and smoothed like their neighbours, so that they can share a batch.
    const bool isWorthCall = own || areaOf(p.bounds) >= (p.paint.exact ? LargeArea / 2 : 4 * LargeArea);
    const bool smooth = !(p.paint.exact && isWorthCall), blended = !(p.paint.opaque && isWorthCall);
    const size_t last = frame_.batches.size(), oldest = last - std::min(last, MostBatchesBack);
    // From the newest batch to the oldest. The match is tested before the overlap, because within
    // its own batch the polygon is drawn after those it covers. An unsuitable batch that it
    // overlaps ends the search, as joining an older one would put it underneath. Pictures from
    // pages 1, 2, 1, 2 that don't overlap so need two batches instead of four.
    for (size_t i = last; i-- > oldest;) {
        Batch& batch = frame_.batches[i];
        if ((onAnyPage ? atlas_.shared(batch.page) : batch.page == p.paint.page) && batch.blended == blended &&
            batch.smooth == smooth) {
            include(batch.bounds, p.bounds.min);
            include(batch.bounds, p.bounds.max);
            // The right side runs first: the old last polygon is linked to this one, which then
            // becomes the last.
            batch.lastPolygon = polygons_[batch.lastPolygon].next = number;
            return;
        }
        if (overlaps(batch, p.bounds)) break;
    }
    frame_.batches.push_back({onAnyPage ? 0 : p.paint.page, blended, smooth, p.bounds, number, number});
}

void PolygonBatcher::gather(std::span<const size_t> order, Colour background) {
    // Keeps the frame before for changed(). The buffers that come back are refilled below.
    std::swap(frame_, last_);
    auto& [corners, indices, batches, clearedTo, atlas] = frame_;
    clearedTo = hideCovered(order) ? std::nullopt : std::optional(Tint::of(background));
    atlas = atlas_.generation();
    corners.clear();
    indices.clear();
    batches.clear();
    for (size_t i : order)
        if (!polygons_[i].hidden) addToBatch(int(i));
    // Laid out once all polygons have a batch: a late one can join an early batch, but a batch's
    // corners must lie side by side.
    for (Batch& batch : batches) {
        batch.corner = int(corners.size());
        batch.index = int(indices.size());
        for (int i = batch.firstPolygon; i >= 0; i = polygons_[i].next) {
            const Polygon& p = polygons_[i];
            // Counted from the batch's first corner, because show gives SDL a pointer to that
            // corner.
            const int first = int(corners.size()) - batch.corner;
            // A fan around corner 0, which fits convex polygons: four corners give the triangles 0
            // 1 2 and 0 2 3.
            for (int c = 2; c < p.corners; c++)
                for (int corner : {0, c - 1, c}) indices.push_back(first + corner);
            corners.insert(corners.end(), &corners_[p.first], &corners_[p.first] + p.corners);
            if (atlas_.plain)
                fitToCopying({corners.end() - p.corners, corners.end()}, p.paint, atlas_.pixel(batch.page));
        }
        batch.corners = int(corners.size()) - batch.corner;
        batch.indices = int(indices.size()) - batch.index;
    }
}

void PolygonBatcher::show(SDL_Renderer* renderer) {
    // Premultiplied colours are added as they are: half-transparent white, 128, on white gives 128
    // + 127 = 255. A plain atlas gets SDL's own blending below, because fitToCopying has made its
    // alpha straight.
    static const SDL_BlendMode over =
        SDL_ComposeCustomBlendMode(SDL_BLENDFACTOR_ONE, SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA, SDL_BLENDOPERATION_ADD,
                                   SDL_BLENDFACTOR_ONE, SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA, SDL_BLENDOPERATION_ADD);
    if (const auto& colour = frame_.background) {
        SDL_SetRenderDrawColor(renderer, colour->r, colour->g, colour->b, 255);
        SDL_RenderClear(renderer);
    }
    for (const Batch& b : frame_.batches) {
        SDL_Texture* texture = atlas_.texture(renderer, b.page);
        SDL_ScaleMode mode = b.smooth ? SDL_ScaleModeLinear : SDL_ScaleModeNearest, old;
        SDL_GetTextureScaleMode(texture, &old);
        if (mode != old) {
            SDL_RenderFlush(renderer);  // or the new mode would also apply to queued draws
            SDL_SetTextureScaleMode(texture, mode);
        }
        SDL_SetTextureBlendMode(texture, !b.blended ? SDL_BLENDMODE_NONE : atlas_.plain ? SDL_BLENDMODE_BLEND : over);
        const Vertex& first = frame_.corners[b.corner];
        // SDL reads the tints in place, so Tint must keep the layout of SDL_Color: four bytes in
        // the order r, g, b, a.
        SDL_RenderGeometryRaw(renderer, texture, &first.at.x, sizeof(Vertex),
                              reinterpret_cast<const SDL_Color*>(&first.tint), sizeof(Vertex), &first.page.x,
                              sizeof(Vertex), b.corners, &frame_.indices[b.index], b.indices, sizeof(int));
    }
}

}  // namespace engine
