// The game's pictures: SVG files under assets/art, rasterised into one atlas at the size at which they are shown.
#pragma once
#include <memory>
#include <string>

#include "engine/base/math.h"

namespace engine {

/// A picture, or some named groups of it. It is valid as long as the Pictures that returned it.
struct Picture {
    std::string name;
    Vec2 size;  // of its viewBox, in reference pixels
    Box slice;  // margins that keep their size when it is stretched: min = left and bottom, max = right and top
    bool sliced = false;

    struct Source;
    std::shared_ptr<Source> source;  // the SVG text and its rasters
};

class Pictures {
public:
    explicit Pictures(std::string folder);
    ~Pictures();

    /// Returns a picture by name: "food_donut", "food_donut#pink" (a view or a group), "food_donut#base+cream_pink",
    /// "customer_man#idle|C98A5E>FFE0C0" or "panel_popup|Coral>Violet" (colours replaced). Throws when there is none.
    /// It needs no renderer: sizes are known before anything is drawn.
    const Picture& get(const std::string& name);
    bool has(const std::string& name);

private:
    struct Store;
    std::unique_ptr<Store> store_;
};

}  // namespace engine
