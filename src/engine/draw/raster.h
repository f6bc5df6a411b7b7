// A picture as pixels: made from its SVG text on another thread, kept in the atlas for every size that is in use.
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
    Part seen;                // without its empty borders
    std::vector<Part> parts;  // of that, what isn't empty; large pictures have many, so that less is filled
    int page = 0;
    Vec2 corner, texel;  // where pixel 0, 0 would lie in the page, and a pixel's size there

    Vec2 inPage(Vec2 pixel) const { return corner + pixel * texel; }
};

struct Picture::Source {
    std::string name, svg;
    Vec2 size;
    bool sliced;

    /// Which raster a showing wants: `natural` is its scale at rest, `shown` the one of this moment. 1: a pixel for
    /// each reference pixel.
    struct Wish {
        float natural, shown;
        bool grey = false;
        bool whole = false;  // with its empty borders
    };
    class Version {
    public:
        ~Version();
        bool ready() const { return !coming_.valid(); }
        const Raster& raster(Atlas&);  // waits for it if need be

    private:
        friend Source;
        struct Image;

        int pixels_ = 0;  // of the longer side
        bool grey_ = false, whole_ = false;
        Raster raster_;
        std::future<std::unique_ptr<Image>> coming_;

        Image rasterise(const Source&) const;
    };
    /// Whether any picture is being made.
    static bool busy();
    /// Begins a new one when none that exists will do. Sizes that change from frame to frame are content with less.
    Version& version(const Wish&, const Atlas&, unsigned frame);

private:
    struct Request {
        int pixels;
        unsigned since, last;  // frames
    };
    Version* find(int pixels, const Wish&);
    bool steady(int pixels, unsigned frame);

    std::vector<std::unique_ptr<Version>> versions_;
    std::vector<Request> requests_;
    unsigned generation_ = 0, lastMade_ = 0, madeInARow_ = 0;
};

}  // namespace engine
