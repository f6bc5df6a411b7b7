/*
 * Turns the positioned glyphs of a laid-out block into quads from the atlas, drawing each cluster
 * into the atlas the first time a size and outline need it. prepareText and drawText both go
 * through drawnCluster, which keeps its results in the Store of the Fonts. Preparing therefore
 * saves work at drawing time only if its sharpness gives the same atlas sizes as the painter's.
 */
#include "engine/draw/text_store.h"

namespace engine {
namespace {

/// Sizes in the atlas go in quarters of a pixel; beyond the largest, letters are stretched.
constexpr float Steps = 4, Largest = 400;

/// How a glyph is drawn into the atlas.
struct GlyphSize {
    float scale;  // of a pixel in the atlas
    int steps, outline;

    // Size 36 at sharpness 2 gives 72 pixels, scale .5 and 288 steps, and an outline of 3 becomes
    // 6 pixels. Size 300 would need 600 pixels, so it stays at 400 with scale .75. A thin outline
    // keeps at least one pixel, as 0 means none.
    GlyphSize(float size, float sharpness, float outlineWidth) {
        const float pixels = std::clamp(size * sharpness, 1.f, Largest);
        scale = size / pixels;
        steps = int(std::lround(pixels * Steps));
        outline = outlineWidth > 0 ? std::max(1, int(std::lround(outlineWidth / scale))) : 0;
    }
};

const Fonts::Store::Drawn& drawnCluster(Fonts::Store& store, Atlas& atlas, const Cluster& cluster,
                                        const GlyphSize& size) {
    const auto [scale, steps, outline] = size;
    // Steps end at 1600, so they fit their 16 bits.
    uint64_t key = uint64_t(cluster.number) << 32 | uint64_t(steps) << 16 | uint64_t(outline);
    const auto [drawn, isNew] = store.drawn.findOrAdd(key);
    // A blank cluster has no width and no region, so it is not drawn again; others are redrawn
    // once the atlas has lost their region.
    if (isNew || (drawn.size.x > 0 && !atlas.has(drawn.region))) {
        ClusterBitmap picture = store.library.picture(cluster, float(steps) / Steps, outline);
        drawn = {{}, picture.offset, {float(picture.width), float(picture.height)}};
        if (picture.width) drawn.region = atlas.add({picture.width, picture.height, picture.pixels.data()});
    }
    return drawn;
}

}  // namespace

void prepareText(Fonts& fonts, Atlas& atlas, const TextBlock& block, float sharpness) {
    if (!block.glyphs || sharpness <= 0) return;
    const TextBlock::Glyphs& text = *block.glyphs;
    for (const TextBlock::Glyphs::Glyph& glyph : text.glyphs) {
        drawnCluster(fonts.store(), atlas, *glyph.cluster, GlyphSize(glyph.size, sharpness, 0));
        if (text.outlineWidth > 0 && text.outline.a > 0)
            drawnCluster(fonts.store(), atlas, *glyph.cluster, GlyphSize(glyph.size, sharpness, text.outlineWidth));
    }
}

void drawText(GlyphPainter& painter, Fonts& fonts, const TextBlock& block, const Transform& transform, Vec2 upperLeft,
              Colour tint) {
    if (!block.glyphs) return;
    const TextBlock::Glyphs& text = *block.glyphs;
    float sharpness = painter.sharpness(transform);
    if (sharpness <= 0) return;

    auto letters = [&](float outlineWidth, Vec2 shift, const Colour* colour) {
        for (const TextBlock::Glyphs::Glyph& glyph : text.glyphs) {
            const GlyphSize inAtlas(glyph.size, sharpness, outlineWidth);
            const float scale = inAtlas.scale;
            const Fonts::Store::Drawn& drawn = drawnCluster(fonts.store(), painter.atlas(), *glyph.cluster, inAtlas);
            if (drawn.region.page < 0) continue;
            // Glyphs are crisp when both they and their block are snapped to whole pixels.
            Vec2 corner = glyph.pen / scale + drawn.offset;
            corner = Vec2{std::round(corner.x), std::round(corner.y)} * scale;
            // Layout counts y downwards and the painter upwards, hence the minus.
            Vec2 topLeft = upperLeft + Vec2{corner.x, -corner.y} + shift;
            Vec2 size = drawn.size * scale;
            painter.letter(drawn.region, transform, {{topLeft.x, topLeft.y - size.y}, {topLeft.x + size.x, topLeft.y}},
                           (colour ? *colour : glyph.colour) * tint);
        }
    };
    if (text.outlineWidth > 0 && text.outline.a > 0) {
        // Each pass covers the one before, so no outline hides a neighbour's letter. The shadow
        // needs a visible outline.
        if (text.shadow != Vec2{}) letters(text.outlineWidth, text.shadow, &text.shadowColour);
        letters(text.outlineWidth, {}, &text.outline);
    }
    letters(0, {}, nullptr);
    for (const TextBlock::Glyphs::Sprite& sprite : text.sprites)
        if (painter.pictures().has(sprite.name)) {
            // The area's largest y is its lower edge once y is turned over.
            Vec2 low = upperLeft + Vec2{sprite.area.min.x, -sprite.area.max.y};
            painter.picture(painter.pictures().get(sprite.name), transform, {low, low + sprite.area.size()}, 1,
                            {.tint = tint});
        }
}

}  // namespace engine
