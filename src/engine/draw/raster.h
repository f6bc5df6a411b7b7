// Rasterises a picture's SVG text on another thread, and caches the result in the atlas for every size in use.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/draw/atlas.h"
#include "engine/draw/bitmap.h"
#include "engine/draw/drawing_time.h"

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
    Bitmap bitmap;  // in place of `svg`
    Vec2 size;
    bool sliced;
    float resolution = 1;  // of its rasters, as a fraction of the window's
    std::shared_ptr<DrawingTime> slowTime = std::make_shared<DrawingTime>();  // all pictures of a folder share it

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
        bool ready() const { return !pending_; }
        bool rasterised() const;       // true: raster() doesn't block
        const Raster& raster(Atlas&);  // blocks until it is ready

    private:
        friend Source;
        struct Image;
        struct Task;

        int pixels_ = 0;  // of the longer side
        bool grey_ = false, whole_ = false;
        Raster raster_;
        std::shared_ptr<Task> pending_;

        Image rasterise(const Source&) const;
    };
    /// Returns a cached version, or starts rasterising a new one. While the size is animated, a near size is reused.
    std::shared_ptr<Version> version(const Spec&, const Atlas&, unsigned frame);
    /// Returns the same picture in the nearest size that is ready, or null.
    std::shared_ptr<Version> substitute(const Version& coming) const;
    void discard(const std::shared_ptr<Version>& version) { std::erase(versions_, version); }

private:
    struct Request {
        int pixels;
        unsigned since, last;  // frame numbers
    };
    std::shared_ptr<Version> find(int pixels, const Spec&) const;
    bool steady(int pixels, unsigned frame);

    std::vector<std::shared_ptr<Version>> versions_;
    std::vector<Request> requests_;
    unsigned generation_ = 0, lastMade_ = 0, madeInARow_ = 0;
};

}  // namespace engine
