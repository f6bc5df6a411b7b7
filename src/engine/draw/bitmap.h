// Pictures that come as PNG or JPEG files while the game runs, such as downloads.
#pragma once
#include <optional>
#include <string>

#include "engine/draw/pictures.h"

struct SDL_Surface;

namespace engine {

/// Returns nothing unless the bytes are a whole PNG or JPEG file with at most `longestSide` pixels a side.
/// The size is checked before any pixel is decoded. One pixel of the file is one reference pixel.
std::optional<Picture> bitmapPicture(const std::string& name, const std::string& bytes, int longestSide);

/// Decodes a file at the given size, on any thread. The caller frees the surface. Returns null on an error.
SDL_Surface* decodeBitmap(const std::string& bytes, Vec2 size);

}  // namespace engine
