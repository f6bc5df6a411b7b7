// Gives names to pictures that are made or downloaded while the game runs, so that an Image or a Sprite can show them:
//
//     image.picture = co_await state<Bitmaps>().add(bytes, 4096);
#pragma once
#include <map>
#include <string>

#include "engine/assets/picture_name.h"
#include "engine/scene/routine.h"

namespace engine {

class Bitmaps {
public:
    /// Decodes a PNG or JPEG file on the thread pool. The name is empty if bitmapPicture() refuses the bytes. Equal
    /// calls share a picture, which lasts for the run and takes up to 4 * longestKept * longestKept bytes.
    Answer<PictureName> add(std::string bytes, int longestSide, int longestKept = 1024);
    /// Adds an SVG text whose viewBox has this size.
    PictureName addSvg(const std::string& svg, Vec2 size);
    const Picture* find(const std::string& name) const;

private:
    std::map<std::string, Picture> pictures_;
};

}  // namespace engine
