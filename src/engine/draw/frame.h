// One frame: what the Painter was told, cut, sorted and gathered into few draw calls.
#pragma once
#include <span>
#include <vector>

#include "engine/draw/raster.h"

namespace engine {

class Frame final : public LetterPainter {
public:
    Frame(Atlas&, Pictures&, Fonts&);

    void resize(Vec2 pixels, float scale);  // scale: window pixels for a reference pixel
    void prepare(const Picture&, Vec2 referencePixels);
    void begin(Colour background);
    void finish();
    void show(SDL_Renderer*);  // may be repeated
    int drawCalls() const { return int(batches_.size()); }

    void picture(const Picture&, const Place&, const Box& area, float pixels, const Show&) override;
    void box(const Place&, const Box& area, Colour) override;
    void text(const TextBlock&, const Place&, Vec2 upperLeft, Colour tint) override;
    void triangles(const Picture*, std::span<const Corner>) override;
    void sort(int layer, int order) override;
    void beginGroup(int layer, int order) override;
    void endGroup() override;
    void beginClip(const Place&, const Box& area) override;
    void endClip() override;

    Atlas& atlas() override { return atlas_; }
    Pictures& pictures() override { return pictures_; }
    float sharpness(const Place&) const override;
    void letter(const AtlasPlace&, const Place&, const Box& area, Colour tint) override;

private:
    struct Tint {  // multiplied by its alpha
        uint8_t r = 255, g = 255, b = 255, a = 255;
    };
    struct Vertex {
        Vec2 at;
        Tint tint;
        Vec2 page;
    };
    struct Edge {  // hides what lies where x * across + y * down + start < 0
        float across, down, start;
        float distance(Vec2 p) const { return p.x * across + p.y * down + start; }
    };
    struct Clip {
        Box window;
        std::vector<Edge> edges;  // of areas that are turned
    };
    struct Paint {
        int page;
        Tint tint;
        bool opaque = false;
        bool exact = false;  // a pixel of the page for each in the window: needs no smoothing
    };
    struct Piece {  // a convex polygon
        int first, corners;
        Paint paint;
        Box bounds;
        bool upright, hidden;
    };
    struct Entry {  // pieces that keep together
        int layer, order;
        size_t sequence;  // keeps what is equal in its order
        size_t first, pieces;
        int waiting = -1;
    };
    struct Group {
        size_t first;
        int layer, order;
        int outerLayer, outerOrder;
    };
    struct Sprite {
        const Picture* picture;
        Picture::Source::Version* version;
        Place place;  // in the window
        Box area;
        float pixels;
        Show show;
    };
    struct Waiting {  // for its raster, which other threads prepare while the frame goes on
        Sprite sprite;
        Clip clip;
    };
    struct Batch {
        int page;
        bool blended, smooth;
        int corner, corners, index, indices;
    };

    static Tint premultiplied(Colour);
    static Box boundsOf(std::span<const Vertex>);
    static Vertex between(const Vertex&, const Vertex&, float part);
    static void crop(Vertex* quad, const Box& from, const Box& to);

    void show(const Picture&, const Place&, const Box& area, float pixels, const Show&, bool grey);
    void draw(const Sprite&);
    void drawParts(const Sprite&, const Raster&);
    void drawSlices(const Sprite&, const Raster&, Vec2 corner, bool snapped);
    void quad(const Place& inWindow, const Box& area, Vec2 pageAtMin, Vec2 pageAtMax, const Paint&,
              bool snapped = false);
    void polygon(std::span<const Vertex>, const Paint&);
    void add(std::span<const Vertex>, const Paint&, const Box& bounds, bool upright);
    void cut(const Place& inWindow, const Box& area);
    void cutBeside(const Place& inWindow, Vec2 point, Vec2 inwards);
    bool resting(const void* what, Vec2 corner);
    void sortFrom(size_t first);
    void hideCovered();
    void gather();

    Atlas& atlas_;
    Pictures& pictures_;
    Fonts& fonts_;

    Box window_;
    float scale_ = 1;
    Place toWindow_;  // from world units to pixels, y down
    Colour background_;
    bool clear_ = true;
    unsigned number_ = 1;

    int layer_ = 0, order_ = 0;
    std::vector<Group> groups_;
    Clip clip_;
    std::vector<Clip> clips_;
    std::vector<Entry> entries_;
    std::vector<Piece> pieces_;
    std::vector<Vertex> corners_;
    std::vector<Waiting> waiting_;
    bool filling_ = false;                     // the entry of what has waited
    std::vector<uint32_t> seen_, seenBefore_;  // marks of what was drawn and where, this frame and the last

    std::vector<Vertex> sorted_;
    std::vector<int> indices_;
    std::vector<Batch> batches_;
};

}  // namespace engine
