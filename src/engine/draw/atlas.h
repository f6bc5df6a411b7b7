// Where pictures and letters lie side by side once rasterised, so that one call draws many of them.
// Only the drawing itself includes this; everybody else asks the Painter.
#pragma once
#include <cstdint>
#include <memory>

#include "engine/draw/painter.h"

struct SDL_Renderer;
struct SDL_Texture;

namespace engine {

class Fonts;

/// Takes back that colours, of four bytes each with alpha last, were multiplied by alpha.
void makePlain(uint8_t* colours, size_t count);

struct AtlasPlace {
    int page = -1;
    Vec2 upperLeft, lowerRight;  // 0..1 inside the page, y down
};

class Atlas {
public:
    explicit Atlas(int pageSide = 4096);
    ~Atlas();

    /// Copies `pixels` (rows of b, g, r, a bytes; the colours already multiplied by alpha) and returns where they lie.
    /// Needs no renderer: they are uploaded before the next drawing. What is too large gets a page of its own.
    /// The outermost pixels are repeated around it: leave an empty row where an edge should be soft.
    AtlasPlace add(int width, int height, const uint8_t* pixels, int rowBytes = 0);  // 0: without gaps

    /// Places are good for one generation only: ask before using one that was kept. No two atlases share a number, and
    /// it never changes within a frame.
    unsigned generation() const;
    void clear();

    AtlasPlace white() const;     // opaque white, at the same place in every shared page
    bool shared(int page) const;  // not of one large picture only
    size_t pixels() const;        // in all pages
    Vec2 pixel(int page) const;   // its size there
    SDL_Texture* texture(SDL_Renderer*, int page);

    bool plain = false;  // whether textures hold colours that aren't multiplied by alpha

private:
    struct Inside;
    std::unique_ptr<Inside> inside_;
};

/// A painter as text sees it.
class LetterPainter : public Painter {
public:
    virtual Atlas& atlas() = 0;
    virtual Pictures& pictures() = 0;  // for the sprites between the words
    /// Screen pixels for which a unit of `place` should be rasterised. Steady while something pulses or grows in.
    virtual float sharpness(const Transform&) const = 0;
    /// `area` in the coordinates of `place`, y up. `tint` isn't multiplied by its alpha yet.
    virtual void letter(const AtlasPlace&, const Transform&, const Box& area, Colour tint) = 0;
};

/// Text's half of Painter::text; a unit of `place` is a reference pixel of the block.
void drawText(LetterPainter&, Fonts&, const TextBlock&, const Transform&, Vec2 upperLeft, Colour tint);

}  // namespace engine
