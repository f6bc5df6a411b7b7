// The Painter that renders. It turns the calls of one frame into polygons in window pixels, and sorts them.
#pragma once
#include <map>
#include <memory>
#include <span>
#include <vector>

#include "engine/draw/polygon_batcher.h"
#include "engine/draw/raster.h"

namespace engine {

class FramePainter final : public GlyphPainter {
public:
    FramePainter(Atlas&, Pictures&, Fonts&);

    void resize(Vec2 pixels, float scale);  // scale: window pixels per reference pixel
    /// Starts to rasterise a picture, and if it will be shown `soon`, uploads it over the next frames.
    void prepare(const Picture&, Vec2 referencePixels, bool soon);
    void prepare(const TextBlock&);  // draws its letters into the atlas
    bool preparing() const { return !coming_.empty(); }
    void discardUnused();  // frees what was prepared for the scene before, but never shown
    /// Uploads the pictures that are rasterised, until the frame has no more time for it.
    void uploadPrepared(SDL_Renderer*);
    bool usesSubstitutes = false;  // until a picture's new size is ready, the next best one is drawn
    void begin(Colour background);
    void finish();
    bool changed() const { return batcher_.changed(); }             // the frame differs from the one before
    void show(SDL_Renderer* renderer) { batcher_.show(renderer); }  // may be called again for the same frame
    int drawCalls() const { return batcher_.drawCalls(); }

    void picture(const Picture&, const Transform&, const Box& area, float pixels, const PictureOptions&) override;
    void box(const Transform&, const Box& area, Colour) override;
    void text(const TextBlock&, const Transform&, Vec2 upperLeft, Colour tint) override;
    void triangles(const Picture*, std::span<const MeshVertex>) override;
    void sort(int layer, int order) override;
    void beginGroup(int layer, int order) override;
    void endGroup() override;
    void beginClip(const Transform&, const Box& area) override;
    void endClip() override;

    Atlas& atlas() override { return atlas_; }
    Pictures& pictures() override { return pictures_; }
    float sharpness(const Transform&) const override;
    void letter(const AtlasRegion&, const Transform&, const Box& area, Colour tint) override;

private:
    struct Entry {  // a run of polygons that are sorted as one
        int layer, order;
        size_t sequence;  // makes the sort stable
        size_t first, end;
        int waiting = -1;
    };
    struct Group {
        size_t first;
        int layer, order;
        int outerLayer, outerOrder;
    };
    struct Sprite {
        const Picture* picture;
        std::shared_ptr<Picture::Source::Version> version;
        Transform transform;  // to window pixels
        Box area;
        float pixels;
        PictureOptions show;
    };
    struct Waiting {  // a sprite that another thread is still rasterising
        Sprite sprite;
        PolygonBatcher::Clip clip;
    };
    void show(const Picture&, const Transform&, const Box& area, float pixels, const PictureOptions&, bool grey);
    void draw(const Sprite&);
    void drawParts(const Sprite&, const Raster&);
    void drawBeyond(const Raster::Part&, const Transform& pixels, const Raster&, const Paint&);
    void drawSlices(const Sprite&, const Raster&, std::span<const Raster::Part>, Vec2 corner, bool snapped);
    bool resting(const void* what, Vec2 corner);
    void sortFrom(size_t first);
    void addEntry();

    Atlas& atlas_;
    Pictures& pictures_;
    Fonts& fonts_;

    Box window_;
    float scale_ = 1;
    Transform toWindow_;  // from world units to pixels, y down
    Colour background_;
    unsigned frame_ = 1;

    int layer_ = 0, order_ = 0;
    std::vector<Group> groups_;
    std::vector<PolygonBatcher::Clip> clips_;
    PolygonBatcher batcher_;
    size_t kept_ = 0;  // the number of polygons that have an entry
    std::vector<Entry> entries_;
    std::vector<Waiting> waiting_;
    std::vector<std::weak_ptr<Picture::Source::Version>> coming_;  // prepared, but not yet in the atlas
    /// Prepared in case that they are shown: since the last scene has opened, and before.
    std::map<std::shared_ptr<Picture::Source::Version>, std::shared_ptr<Picture::Source>> spare_, olderSpare_;
    std::vector<size_t> sorted_;
    std::vector<uint32_t> seen_, seenBefore_;  // hashes of what was drawn where, in this frame and the last
};

}  // namespace engine
