// Gives names to pictures that are made or downloaded while the game runs, so that an Image or a Sprite can show them:
//
//     image.picture = state<Bitmaps>().add(bytes, 4096);
#pragma once
#include <map>
#include <string>

#include "engine/assets/picture_name.h"

namespace engine {

class Bitmaps {
public:
    /// Returns an empty name if bitmapPicture() refuses the bytes. Equal bytes share a picture, which lasts for the
    /// run.
    PictureName add(const std::string& bytes, int longestSide);
    /// Adds an SVG text whose viewBox has this size.
    PictureName addSvg(const std::string& svg, Vec2 size);
    const Picture* find(const std::string& name) const;

private:
    std::map<std::string, Picture> pictures_;
};

}  // namespace engine
