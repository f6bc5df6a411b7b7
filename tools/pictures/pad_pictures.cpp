// pad_pictures OUT SIZE PICTURE...: pads PNG and JPEG pictures with transparent pixels for block compression, which
// needs sides that are multiples of 4, and writes them to the folder OUT as PNG files.
//
// SIZE is 0, or the longer side to which the pictures will be scaled before they are compressed. The padding is then
// such that the scaled sides are multiples of 4. A picture that needs no padding is skipped.
#include <SDL_image.h>

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <memory>
#include <stdexcept>
#include <string>

#include "engine/data/data.h"

namespace {

namespace fs = std::filesystem;
using Surface = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;

constexpr int Block = 4;  // pixels

struct Size {
    int width, height;
    bool operator==(const Size&) const = default;
};

constexpr int padded(int length) { return (length + Block - 1) / Block * Block; }

/// `longerSide` is that of the scaled picture.
constexpr Size paddedFor(int longerSide, Size size) {
    const auto [width, height] = size;
    const bool isTall = width < height;
    const Size scaled{isTall ? std::max(width * longerSide / height, 1) : longerSide,
                      isTall ? longerSide : std::max(height * longerSide / width, 1)};
    return {scaled.width % Block ? height * padded(scaled.width) / scaled.height : width,
            scaled.height % Block ? width * padded(scaled.height) / scaled.width : height};
}

constexpr Size targetSize(int longerSide, Size size) {
    return longerSide ? paddedFor(longerSide, size) : Size{padded(size.width), padded(size.height)};
}
static_assert(targetSize(0, {130, 64}) == Size{132, 64});
static_assert(targetSize(0, {128, 64}) == Size{128, 64});
static_assert(targetSize(512, {1000, 500}) == Size{1000, 500});
static_assert(targetSize(512, {1000, 490}) == Size{1000, 492});  // 512 x 250 becomes 512 x 252

void require(bool succeeded, const std::string& task) {
    if (!succeeded) throw std::runtime_error("Cannot " + task + ": " + SDL_GetError());
}

void pad(const fs::path& file, int longerSide, const fs::path& out) {
    const Surface loaded(IMG_Load(file.c_str()), SDL_FreeSurface);
    require(bool(loaded), "read " + file.string());
    const Size size{loaded->w, loaded->h}, target = targetSize(longerSide, size);
    if (target == size) return;

    const Surface result(SDL_CreateRGBSurfaceWithFormat(0, target.width, target.height, 32, SDL_PIXELFORMAT_RGBA32),
                         SDL_FreeSurface);
    require(result && SDL_SetSurfaceBlendMode(loaded.get(), SDL_BLENDMODE_NONE) == 0 &&
                SDL_BlitSurface(loaded.get(), nullptr, result.get(), nullptr) == 0,
            "pad " + file.string());
    const fs::path written = out / file.stem().concat(".png");
    require(IMG_SavePNG(result.get(), written.c_str()) == 0, "write " + written.string());
    std::printf("%juKb was saved as: %s\n", fs::file_size(written) / 1024, written.c_str());
}

}  // namespace

int main(int count, char** arguments) try {
    const auto longerSide = count > 3 ? engine::numberIn<int>(arguments[2]) : std::nullopt;
    if (!longerSide || *longerSide < 0) throw std::runtime_error("Usage: pad_pictures OUT SIZE PICTURE...");
    fs::create_directories(arguments[1]);
    for (int i = 3; i < count; i++) pad(arguments[i], *longerSide, arguments[1]);
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
