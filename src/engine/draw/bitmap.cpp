#include "engine/draw/bitmap.h"

#include <SDL.h>
#include <SDL_image.h>

#include <algorithm>
#include <cmath>
#include <memory>
#include <string_view>

#include "engine/draw/raster.h"

namespace engine {
namespace {

using namespace std::string_view_literals;
using Surface = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;

/// Bytes beyond the end read as 0.
uint32_t bigEndian(std::string_view bytes, size_t at, size_t count) {
    uint32_t number = 0;
    for (size_t i = at; i < at + count; i++) number = number << 8 | (i < bytes.size() ? uint8_t(bytes[i]) : 0u);
    return number;
}

/// Reads the size from the header, because a small file can expand to gigabytes. Returns 0 x 0 for other formats.
Vec2 declaredSize(std::string_view bytes) {
    if (bytes.starts_with("\x89PNG\r\n\x1a\n\0\0\0\rIHDR"sv))
        return {float(bigEndian(bytes, 16, 4)), float(bigEndian(bytes, 20, 4))};
    if (!bytes.starts_with("\xFF\xD8")) return {};
    // A JPEG segment is 0xFF, its type and its length. The size is in the first "start of frame" segment.
    for (size_t at = 2; bigEndian(bytes, at, 1) == 0xFF;) {
        const uint32_t type = bigEndian(bytes, at + 1, 1);
        if (type >= 0xC0 && type <= 0xC2)
            return {float(bigEndian(bytes, at + 7, 2)), float(bigEndian(bytes, at + 5, 2))};
        const bool isTableOrMetadata = type == 0xC4 || type == 0xDB || type == 0xDD || type >= 0xE0;
        if (!isTableOrMetadata) break;
        at += type == 0xFF ? 1 : 2 + bigEndian(bytes, at + 2, 2);  // a second 0xFF is padding
    }
    return {};
}

Surface decode(const std::string& bytes) {
    const Surface raw(IMG_Load_RW(SDL_RWFromConstMem(bytes.data(), int(bytes.size())), 1), SDL_FreeSurface);
    return {raw ? SDL_ConvertSurfaceFormat(raw.get(), SDL_PIXELFORMAT_BGRA32, 0) : nullptr, SDL_FreeSurface};
}

}  // namespace

std::optional<Picture> bitmapPicture(const std::string& name, const std::string& bytes, int longestSide) {
    const Vec2 size = declaredSize(bytes);
    if (std::min(size.x, size.y) < 1 || std::max(size.x, size.y) > float(longestSide) || !decode(bytes)) return {};
    auto source = std::make_shared<Picture::Source>();
    source->name = name;
    source->bitmap = bytes;
    source->size = size;
    source->sliced = false;
    return Picture{name, size, {}, false, source};
}

SDL_Surface* decodeBitmap(const std::string& bytes, Vec2 size) {
    const int width = std::max(1, int(std::lround(size.x))), height = std::max(1, int(std::lround(size.y)));
    Surface image = decode(bytes);
    // A linear filter skips pixels when it shrinks to less than half, so it shrinks in steps.
    while (image && (image->w != width || image->h != height)) {
        Surface next(SDL_CreateRGBSurfaceWithFormat(0, std::max(width, image->w / 2), std::max(height, image->h / 2),
                                                    32, SDL_PIXELFORMAT_BGRA32),
                     SDL_FreeSurface);
        if (!next || SDL_SoftStretchLinear(image.get(), nullptr, next.get(), nullptr) != 0) return nullptr;
        image = std::move(next);
    }
    return image.release();
}

}  // namespace engine
