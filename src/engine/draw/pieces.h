// Polygons in the window: clipped as they come, drawn from back to front in few calls.
#pragma once
#include <span>
#include <vector>

#include "engine/draw/atlas.h"

namespace engine {

struct Tint {  // multiplied by its alpha
    uint8_t r = 255, g = 255, b = 255, a = 255;
    static Tint of(Colour);
};

struct Vertex {
    Vec2 at;
    Tint tint;
    Vec2 page;  // 0..1 inside the atlas page
};

struct Paint {
    static constexpr int AnySharedPage = -1;  // for what needs only white

    int page = AnySharedPage;
    Tint tint;
    bool opaque = false;
    bool exact = false;  // a pixel of the page for each in the window: needs no smoothing
};

bool isUpright(const Transform&);
bool isEmpty(const Box&);
Box common(const Box&, const Box&);

class Pieces {
public:
    struct Edge {  // hides what lies where x * across + y * down + start < 0
        float across, down, start;
        float distance(Vec2 p) const { return p.x * across + p.y * down + start; }
    };
    struct Clip {
        Box window;
        std::vector<Edge> edges;  // of areas that are turned

        void cut(const Transform& inWindow, const Box& area);
        void cutBeside(const Transform& inWindow, Vec2 point, Vec2 inwards);
    };

    explicit Pieces(Atlas& atlas) : atlas_(atlas) {}

    Clip clip;  // for what is added
    void begin(const Box& window);
    /// `page...`: where in the atlas the area's corners lie. `snapped`: to whole pixels.
    void quad(const Transform& inWindow, const Box& area, Vec2 pageAtMin, Vec2 pageAtMax, const Paint&,
              bool snapped = false);
    void polygon(std::span<const Vertex>, const Paint&);  // convex
    size_t count() const { return pieces_.size(); }

    /// `order`: the pieces by number, from back to front.
    void gather(std::span<const size_t> order);
    void show(SDL_Renderer*, Colour background);  // may be repeated
    int drawCalls() const { return int(batches_.size()); }

private:
    struct Piece {
        int first, corners;
        Paint paint;
        Box bounds;
        bool upright, hidden;
    };
    struct Batch {
        int page;
        bool blended, smooth;
        int corner, corners, index, indices;
    };

    void add(std::span<const Vertex>, const Paint&, const Box& bounds, bool upright);
    void hideCovered(std::span<const size_t> order);

    Atlas& atlas_;
    Box window_;
    std::vector<Piece> pieces_;
    std::vector<Vertex> corners_;

    std::vector<Vertex> sorted_;
    std::vector<int> indices_;
    std::vector<Batch> batches_;
    bool clear_ = true;
};

}  // namespace engine
