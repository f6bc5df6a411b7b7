#include "engine/assets/bitmaps.h"

#include <functional>

#include "engine/draw/bitmap.h"
#include "engine/draw/raster.h"

namespace engine {

namespace {

std::string nameOf(const std::string& bytes) { return "bitmap:" + std::to_string(std::hash<std::string>()(bytes)); }

}  // namespace

PictureName Bitmaps::add(const std::string& bytes, int longestSide) {
    const std::string name = nameOf(bytes);
    if (pictures_.contains(name)) return name;
    const auto picture = bitmapPicture(name, bytes, longestSide);
    if (!picture) return {};
    pictures_.emplace(name, *picture);
    return name;
}

PictureName Bitmaps::addSvg(const std::string& svg, Vec2 size) {
    const std::string name = nameOf(svg);
    if (pictures_.contains(name)) return name;
    auto source = std::make_shared<Picture::Source>();
    source->name = name;
    source->svg = svg;
    source->size = size;
    source->sliced = false;
    pictures_.emplace(name, Picture{name, size, {}, false, source});
    return name;
}

const Picture* Bitmaps::find(const std::string& name) const {
    const auto found = pictures_.find(name);
    return found == pictures_.end() ? nullptr : &found->second;
}

}  // namespace engine
