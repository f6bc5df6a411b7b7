// Pictures that come as PNG or JPEG files while the game runs, such as downloads.
#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/draw/pictures.h"

struct SDL_Surface;

namespace engine {

struct Bitmap {
    int width = 0, height = 0;
    std::vector<uint8_t> pixels;  // blue, green, red and alpha, without gaps between the rows
};

/// Decodes a PNG or JPEG file, on any thread, because a hostile one can take seconds. Returns nothing unless the file
/// is whole and has at most `longestSide` pixels a side. One pixel of the file is one reference pixel. A picture that
/// is only shown small needs fewer pixels in memory, `longestKept` a side.
std::optional<Picture> bitmapPicture(const std::string& name, const std::string& bytes, int longestSide,
                                     int longestKept = 1024);

/// Returns the bitmap at the given size, or null when there is no memory. The caller frees the surface.
SDL_Surface* scaledBitmap(const Bitmap&, Vec2 size);

}  // namespace engine
