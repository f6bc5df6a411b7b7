// Collects and clips the polygons of a frame, and draws them from back to front in few draw calls.
#pragma once
#include <optional>
#include <span>
#include <vector>

#include "engine/draw/atlas.h"

namespace engine {

struct Tint {  // premultiplied
    uint8_t r = 255, g = 255, b = 255, a = 255;
    static Tint of(Colour);
    bool operator==(const Tint&) const = default;
};

struct Vertex {
    Vec2 at;
    Tint tint;
    Vec2 page;  // 0..1 inside the atlas page
    bool operator==(const Vertex&) const = default;
};

struct Paint {
    static constexpr int AnySharedPage = -1;  // for untextured polygons

    int page = AnySharedPage;
    Tint tint;
    bool opaque = false;
    bool exact = false;  // one texel per window pixel, so no filtering is needed
};

bool isAxisAligned(const Transform&);
bool isEmpty(const Box&);
Box intersection(const Box&, const Box&);

class PolygonBatcher {
public:
    struct Edge {  // clips away the points where x * across + y * down + start < 0
        float across, down, start;
        float distance(Vec2 p) const { return p.x * across + p.y * down + start; }
    };
    struct Clip {
        Box window;
        std::vector<Edge> edges;  // the edges of rotated clip areas

        void cut(const Transform& inWindow, const Box& area);
        void cutBeside(const Transform& inWindow, Vec2 point, Vec2 inwards);
    };

    explicit PolygonBatcher(Atlas& atlas) : atlas_(atlas) {}

    Clip clip;  // applies to the polygons added from now on
    void begin(const Box& window);
    /// `pageAtMin` and `pageAtMax` are the texture coordinates of the area's corners. `snapped` rounds to whole pixels.
    void quad(const Transform& inWindow, const Box& area, Vec2 pageAtMin, Vec2 pageAtMax, const Paint&,
              bool snapped = false);
    void polygon(std::span<const Vertex>, const Paint&);  // must be convex
    size_t count() const { return polygons_.size(); }

    /// Builds the frame. `order` lists the indices of the polygons from back to front.
    void gather(std::span<const size_t> order, Colour background);
    bool changed() const { return !(frame_ == last_); }  // the frame differs from the one before
    void show(SDL_Renderer*);                            // may be called again for the same frame
    int drawCalls() const { return int(frame_.batches.size()); }

private:
    struct Polygon {
        int first, corners;
        Paint paint;
        Box bounds;
        bool upright, hidden;
        int next = -1;  // in its batch
    };
    struct Batch {
        int page;
        bool blended, smooth;
        Box bounds;
        int firstPolygon, lastPolygon;
        int corner = 0, corners = 0, index = 0, indices = 0;
        bool operator==(const Batch&) const = default;
    };
    /// All that SDL gets to draw.
    struct Frame {
        std::vector<Vertex> corners;
        std::vector<int> indices;
        std::vector<Batch> batches;
        std::optional<Tint> background;  // none where pictures cover the whole window
        unsigned atlas = 0;              // its generation, because a page's number can be reused
        bool operator==(const Frame&) const = default;
    };

    void add(std::span<const Vertex>, const Paint&, const Box& bounds, bool upright);
    bool hideCovered(std::span<const size_t> order);
    void addToBatch(int polygon);
    bool overlaps(const Batch&, const Box&) const;

    Atlas& atlas_;
    Box window_;
    std::vector<Polygon> polygons_;
    std::vector<Vertex> corners_;

    Frame frame_, last_;
};

}  // namespace engine
