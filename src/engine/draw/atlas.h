// The texture atlas. It packs rasterised pictures and glyphs into large pages, so that one draw call draws many of
// them. Only engine/draw includes this header; other code uses the Painter.
#pragma once
#include <cstdint>
#include <memory>
#include <vector>

#include "engine/draw/painter.h"

struct SDL_Renderer;
struct SDL_Texture;

namespace engine {

class Fonts;

/// Converts `count` premultiplied pixels, of four bytes each with alpha last, to straight alpha.
void unpremultiply(uint8_t* colours, size_t count);

struct AtlasRegion {
    int page = -1;
    unsigned life = 0;           // of the page: the atlas may drop it and reuse its number
    Vec2 upperLeft, lowerRight;  // 0..1 inside the page, y down
};

/// Pixels (BGRA, premultiplied) with their outermost ones repeated around them, so that smooth scaling never mixes
/// neighbours. Leave an empty row where an edge should be soft.
struct BorderedPixels {
    int width = 0, height = 0;  // without the border
    std::vector<uint8_t> bgra;

    BorderedPixels() = default;
    BorderedPixels(int width, int height, const uint8_t* pixels, int rowBytes = 0);  // 0: rows have no padding
};

class Atlas {
public:
    Atlas();
    ~Atlas();

    /// Returns the region that the pixels get. It needs no renderer: the upload happens before the next draw. An
    /// oversized image gets its own page.
    AtlasRegion add(BorderedPixels);

    /// Begins a frame. If there are more than `mostPixels`, it drops the pages that were drawn least recently, but none
    /// that the last frame needed.
    void beginFrame(size_t mostPixels);
    /// Returns whether a cached region is still valid. That never changes within a frame.
    bool has(const AtlasRegion&) const;
    bool isUploaded(const AtlasRegion&) const;  // true: drawing it needs no new texture
    /// Makes room for a few popups, so that their first frames don't have to. It takes long.
    void reserve(SDL_Renderer*);
    /// Changes when a page is dropped. No two atlases share a number.
    unsigned generation() const;

    AtlasRegion white() const;    // an opaque white region, at the same position in every shared page
    bool shared(int page) const;  // false for a page that holds one large picture
    size_t pixels() const;        // the total of all pages
    Vec2 pixel(int page) const;   // the size of one texel in that page's coordinates
    SDL_Texture* texture(SDL_Renderer*, int page);

    bool plain = false;  // true: textures hold straight instead of premultiplied alpha

private:
    struct Impl;
    std::unique_ptr<Impl> impl_;
};

/// What drawText needs from a painter.
class GlyphPainter : public Painter {
public:
    virtual Atlas& atlas() = 0;
    virtual Pictures& pictures() = 0;  // for <sprite> tags
    /// Returns how many pixels to rasterise per unit of the transform. It stays constant while a text pulses or grows.
    virtual float sharpness(const Transform&) const = 0;
    /// Draws one glyph. `area` is in the transform's coordinates, y up. `tint` is not premultiplied.
    virtual void letter(const AtlasRegion&, const Transform&, const Box& area, Colour tint) = 0;
};

/// Draws the letters into the atlas in which drawText will need them at this sharpness.
void prepareText(Fonts&, Atlas&, const TextBlock&, float sharpness);
/// Implements Painter::text. One unit of the transform is one reference pixel of the block.
void drawText(GlyphPainter&, Fonts&, const TextBlock&, const Transform&, Vec2 upperLeft, Colour tint);

}  // namespace engine
