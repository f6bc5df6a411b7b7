// Rasterises a picture's SVG text on another thread, and caches the result in the atlas for every size in use.
#pragma once
#include <future>
#include <string>
#include <vector>

#include "engine/draw/atlas.h"

namespace engine {

/// Pixel coordinates count from the upper left corner of the whole picture, y down.
struct Raster {
    struct Part {
        Box area;
        bool opaque;
    };
    Vec2 size;                // of the whole picture
    Part seen;                // the picture without its transparent borders
    std::vector<Part> parts;  // the non-empty areas of `seen`; large pictures are split to reduce overdraw
    AtlasRegion place;
    Vec2 corner, texel;  // the texture coordinates of pixel 0, 0, and the size of one texel

    Vec2 inPage(Vec2 pixel) const { return corner + pixel * texel; }
};

struct Picture::Source {
    std::string name, svg;
    std::string bitmap;  // the bytes of a PNG or JPEG file, in place of `svg`
    Vec2 size;
    bool sliced;

    /// Describes the raster that a draw call needs. `natural` is the scale at rest and `shown` the current scale, both
    /// in pixels per reference pixel.
    struct Spec {
        float natural, shown;
        bool grey = false;
        bool whole = false;  // true: keep the transparent borders
    };
    class Version {
    public:
        ~Version();
        bool ready() const { return !pending_.valid(); }
        const Raster& raster(Atlas&);  // blocks until it is ready

    private:
        friend Source;
        struct Image;

        int pixels_ = 0;  // of the longer side
        bool grey_ = false, whole_ = false;
        Raster raster_;
        std::future<std::unique_ptr<Image>> pending_;

        Image rasterise(const Source&) const;
    };
    /// Returns whether any picture is being rasterised.
    static bool busy();
    /// Returns a cached version, or starts rasterising a new one. While the size is animated, a near size is reused.
    Version& version(const Spec&, const Atlas&, unsigned frame);

private:
    struct Request {
        int pixels;
        unsigned since, last;  // frame numbers
    };
    Version* find(int pixels, const Spec&);
    bool steady(int pixels, unsigned frame);

    std::vector<std::unique_ptr<Version>> versions_;
    std::vector<Request> requests_;
    unsigned generation_ = 0, lastMade_ = 0, madeInARow_ = 0;
};

}  // namespace engine
