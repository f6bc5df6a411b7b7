#include "engine/assets/bitmaps.h"

#include <functional>

#include "engine/draw/bitmap.h"

namespace engine {

PictureName Bitmaps::add(const std::string& bytes, int longestSide) {
    const std::string name = "bitmap:" + std::to_string(std::hash<std::string>()(bytes));
    if (pictures_.contains(name)) return name;
    const auto picture = bitmapPicture(name, bytes, longestSide);
    if (!picture) return {};
    pictures_.emplace(name, *picture);
    return name;
}

const Picture* Bitmaps::find(const std::string& name) const {
    const auto found = pictures_.find(name);
    return found == pictures_.end() ? nullptr : &found->second;
}

}  // namespace engine
