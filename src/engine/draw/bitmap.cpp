/*
 * Turns the bytes of a PNG or JPEG file into a Picture. bitmapPicture chooses a reader by the
 * first bytes, the reader checks the declared size before it allocates pixels and then decodes to
 * BGRA, and scaledBitmap shrinks what is larger than wanted. The functions keep no state between
 * calls: the Bitmap passes from one to the next and ends in the picture's source.
 */
#include "engine/draw/bitmap.h"

#include <SDL.h>
#include <png.h>
#include <turbojpeg.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <memory>
#include <string_view>

#include "engine/draw/raster.h"

namespace engine {
namespace {

using namespace std::string_view_literals;
using Surface = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;

constexpr auto PngSignature = "\x89PNG\r\n\x1a\n"sv;

/// Makes room for the pixels, unless the file declares too many.
bool resize(Bitmap& bitmap, int64_t width, int64_t height, int longestSide) {
    // The check comes before the allocation, so a file that merely declares huge sides costs no
    // memory. 64 bits hold libpng's unsigned sides without turning them negative.
    if (std::min(width, height) < 1 || std::max(width, height) > longestSide) return false;
    bitmap.width = int(width), bitmap.height = int(height);
    bitmap.pixels.resize(size_t(width) * size_t(height) * 4);
    return true;
}

/// Removes what the pixels don't need. A text in a file of 1 MB can expand to a gigabyte.
std::string withoutMetadata(std::string_view png) {
    constexpr std::array Needed{"IHDR"sv, "PLTE"sv, "tRNS"sv, "IDAT"sv, "IEND"sv};
    std::string kept(PngSignature);
    // A chunk is its length, its type, the data and a checksum.
    for (size_t at = PngSignature.size(), length; at + 12 <= png.size(); at += length) {
        // A chunk with 13 bytes of data has length 25, so after the 8 bytes of the signature the
        // next one starts at 33. A length beyond the end of the file ends the loop, and substr
        // keeps only what is there.
        length = 12;
        for (size_t i = 0; i < 4; i++) length += size_t(uint8_t(png[at + i])) << (24 - 8 * i);
        if (std::ranges::count(Needed, png.substr(at + 4, 4))) kept += png.substr(at, length);
    }
    return kept;
}

bool readPng(const std::string& bytes, int longestSide, Bitmap& bitmap) {
    // libpng reads from this copy until the last row, so it is declared before the guard below and
    // outlives it.
    const std::string file = withoutMetadata(bytes);
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    const std::unique_ptr<png_image, decltype(&png_image_free)> closing(&image, png_image_free);
    if (!png_image_begin_read_from_memory(&image, file.data(), file.size())) return false;
    image.format = PNG_FORMAT_BGRA;
    return resize(bitmap, image.width, image.height, longestSide) &&
           png_image_finish_read(&image, nullptr, bitmap.pixels.data(), 0, nullptr);
}

bool readJpeg(const std::string& bytes, int longestSide, Bitmap& bitmap) {
    const std::unique_ptr<void, decltype(&tjDestroy)> decoder(tjInitDecompress(), tjDestroy);
    const auto* file = reinterpret_cast<const unsigned char*>(bytes.data());
    int width = 0, height = 0, subsampling = 0, colours = 0;
    if (!decoder || tjDecompressHeader3(decoder.get(), file, bytes.size(), &width, &height, &subsampling, &colours) ||
        !resize(bitmap, width, height, longestSide))
        return false;
    // Each scan of a progressive file goes over the whole picture, and 1 MB has room for 80,000.
    constexpr int Flags = TJFLAG_LIMITSCANS | TJFLAG_STOPONWARNING;
    // Zero means success. A file that is cut off causes a warning, which counts as a failure here.
    return !tjDecompress2(decoder.get(), file, bytes.size(), bitmap.pixels.data(), width, 0, height, TJPF_BGRA, Flags);
}

}  // namespace

std::optional<Picture> bitmapPicture(const std::string& name, const std::string& bytes, int longestSide,
                                     int longestKept) {
    Bitmap bitmap;
    if (!(bytes.starts_with(PngSignature) ? readPng : readJpeg)(bytes, longestSide, bitmap)) return {};
    // This stays the size of the file. With 1024 as longestKept, 2048 by 512 pixels become a
    // bitmap of 1024 by 256, but the Picture still says 2048 by 512.
    const Vec2 size{float(bitmap.width), float(bitmap.height)};
    const float scale = float(longestKept) / std::max(size.x, size.y);
    if (scale < 1) {
        const Surface small(scaledBitmap(bitmap, size * scale), SDL_FreeSurface);
        if (!small) return {};
        const auto* pixels = static_cast<const uint8_t*>(small->pixels);
        // Rows of four-byte pixels get no padding from SDL, so one copy takes them all.
        bitmap = {small->w, small->h, {pixels, pixels + size_t(small->w) * size_t(small->h) * 4}};
    }
    auto source = std::make_shared<Picture::Source>();
    source->name = name;
    source->size = size;
    source->bitmap = std::move(bitmap);
    source->sliced = false;
    return Picture{name, size, {}, false, source};
}

SDL_Surface* scaledBitmap(const Bitmap& bitmap, Vec2 size) {
    const auto create = [](int width, int height) {
        return Surface(SDL_CreateRGBSurfaceWithFormat(0, width, height, 32, SDL_PIXELFORMAT_BGRA32), SDL_FreeSurface);
    };
    // A very flat picture can round to a height of 0, and a surface needs at least one row.
    const int width = std::max(1, int(std::lround(size.x))), height = std::max(1, int(std::lround(size.y)));
    Surface image = create(bitmap.width, bitmap.height);
    if (image) std::ranges::copy(bitmap.pixels, static_cast<uint8_t*>(image->pixels));
    // A linear filter skips pixels when it shrinks to less than half, so it shrinks in steps.
    while (image && (image->w != width || image->h != height)) {
        // A width of 1000 reaches 300 by way of 500. Enlarging takes a single step.
        Surface next = create(std::max(width, image->w / 2), std::max(height, image->h / 2));
        if (!next || SDL_SoftStretchLinear(image.get(), nullptr, next.get(), nullptr) != 0) return nullptr;
        image = std::move(next);
    }
    return image.release();
}

}  // namespace engine
