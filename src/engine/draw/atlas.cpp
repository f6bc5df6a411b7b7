#include "engine/draw/atlas.h"

#include <SDL.h>
#include <SDL_opengl.h>

#include <algorithm>
#include <cstring>
#include <stdexcept>
#include <vector>

namespace engine {

namespace {

constexpr int Border = 1;
constexpr int WhiteSide = 4;
constexpr int LargestShared = 1024;

// A software driver stalls for a long time to create a large texture. Only the first page is created before the game
// runs, so later pages are small, and higher only when their first picture needs it or behind a loading screen.
constexpr SDL_Point FirstPageSize{4096, 4096};
constexpr SDL_Point LaterPageSize{LargestShared, 384};
constexpr int ReservedHeight = 2048;

struct Pixels {
    SDL_Rect area;
    std::vector<uint8_t> bgra;
};

struct Shelf {
    int top, height, used;
};

struct Page {
    int width = 0, height = 0;
    bool shared = false;
    unsigned life = 0;       // 0: it was dropped, and its number is free
    unsigned lastDrawn = 0;  // a frame's number
    std::vector<Shelf> shelves = {};
    std::vector<Pixels> waiting = {};
    SDL_Texture* texture = nullptr;
    bool isFilledBySdl = false;

    int freeHeight() const { return height - (shelves.empty() ? 0 : shelves.back().top + shelves.back().height); }

    /// The upper left corner of a free rectangle, on the shelf that wastes least height.
    bool findSpace(int w, int h, SDL_Point& found) {
        Shelf* best = nullptr;
        int bottom = 0;
        for (Shelf& s : shelves) {
            bottom = s.top + s.height;
            if (h <= s.height && h * 4 >= s.height * 3 && s.used + w <= width && (!best || s.height < best->height))
                best = &s;
        }
        if (!best) {
            if (bottom + h > height || w > width) return false;
            best = &shelves.emplace_back(Shelf{bottom, h, 0});
        }
        found = {best->used, best->top};
        best->used += w;
        return true;
    }
};

/// The OpenGL functions that fill a texture without SDL. SDL always asks for the same channel order, and software
/// drivers are far slower with that order than with the window's; without a request, they keep that of the pixels.
class TextureMemory {
public:
    /// Returns a texture of this size, whose pixels are undefined, or null when only SDL can make one.
    SDL_Texture* create(SDL_Renderer* renderer, int width, int height) {
        SDL_RendererInfo info;
        if (SDL_GetRendererInfo(renderer, &info) || std::strcmp(info.name, "opengl") != 0) return nullptr;
        allocate_ = reinterpret_cast<decltype(allocate_)>(SDL_GL_GetProcAddress("glTexImage2D"));
        fill_ = reinterpret_cast<decltype(fill_)>(SDL_GL_GetProcAddress("glTexSubImage2D"));
        setRowLength_ = reinterpret_cast<decltype(setRowLength_)>(SDL_GL_GetProcAddress("glPixelStorei"));
        if (!allocate_ || !fill_ || !setRowLength_) return nullptr;
        // SDL would clear the memory of a larger one, only to have it replaced.
        SDL_Texture* texture = SDL_CreateTexture(renderer, SDL_PIXELFORMAT_BGRA32, SDL_TEXTUREACCESS_STATIC, 2, 2);
        float across = 0;  // 1, or the width where textures are counted in pixels
        if (!texture || SDL_GL_BindTexture(texture, &across, nullptr)) return texture;
        if (across <= 1)
            allocate_(GL_TEXTURE_2D, 0, GL_RGBA, width, height, 0, GL_BGRA, GL_UNSIGNED_INT_8_8_8_8_REV, nullptr);
        SDL_GL_UnbindTexture(texture);
        if (across <= 1) return texture;
        SDL_DestroyTexture(texture);
        return nullptr;
    }
    void fill(SDL_Texture* texture, const Pixels& pixels) const {
        SDL_GL_BindTexture(texture, nullptr, nullptr);
        setRowLength_(GL_UNPACK_ROW_LENGTH, 0);
        const SDL_Rect& area = pixels.area;
        fill_(GL_TEXTURE_2D, 0, area.x, area.y, area.w, area.h, GL_BGRA, GL_UNSIGNED_INT_8_8_8_8_REV,
              pixels.bgra.data());
        SDL_GL_UnbindTexture(texture);
    }

private:
    decltype(&glTexImage2D) allocate_ = nullptr;
    decltype(&glTexSubImage2D) fill_ = nullptr;
    decltype(&glPixelStorei) setRowLength_ = nullptr;
};

}  // namespace

void unpremultiply(uint8_t* colours, size_t count) {
    for (uint8_t *c = colours, *end = c + count * 4; c != end; c += 4)
        if (int alpha = c[3]; alpha != 0 && alpha != 255)
            for (int i = 0; i < 3; i++) c[i] = uint8_t(std::min(255, (c[i] * 255 + alpha / 2) / alpha));
}

BorderedPixels::BorderedPixels(int w, int h, const uint8_t* pixels, int rowBytes) : width(w), height(h) {
    if (w <= 0 || h <= 0) return;
    if (rowBytes == 0) rowBytes = w * 4;
    const int fullWidth = w + 2 * Border, fullHeight = h + 2 * Border;
    bgra.resize(size_t(fullWidth) * fullHeight * 4);
    for (int y = 0; y < fullHeight; y++) {
        const uint8_t* from = pixels + size_t(std::clamp(y - Border, 0, h - 1)) * rowBytes;
        uint8_t* to = bgra.data() + size_t(y) * fullWidth * 4;
        std::memcpy(to, from, 4);
        std::memcpy(to + 4 * Border, from, size_t(w) * 4);
        std::memcpy(to + size_t(w + Border) * 4, from + size_t(w - 1) * 4, 4);
    }
}

/// Returns a number that no atlas has used.
unsigned newNumber() {
    static unsigned last = 0;
    return ++last;
}

struct Atlas::Impl {
    unsigned generation = newNumber(), frame = 1;
    size_t pixels = 0;
    std::vector<Page> pages;
    TextureMemory memory;

    void drop(Page& page) {
        if (page.texture) SDL_DestroyTexture(page.texture);
        pixels -= size_t(page.width) * page.height;
        page = {};
        generation = newNumber();
    }
    AtlasRegion put(int number, SDL_Point at, BorderedPixels image) {
        Page& page = pages[number];
        const int w = image.width, h = image.height;
        page.waiting.push_back({{at.x, at.y, w + 2 * Border, h + 2 * Border}, std::move(image.bgra)});
        Vec2 size{float(page.width), float(page.height)}, corner{float(at.x + Border), float(at.y + Border)};
        return {number,
                page.life,
                {corner.x / size.x, corner.y / size.y},
                {(corner.x + w) / size.x, (corner.y + h) / size.y}};
    }
    int addPage(int w, int h, bool shared) {
        auto page = std::ranges::find(pages, 0u, &Page::life);
        if (page == pages.end()) page = pages.emplace(page);
        *page = {.width = w, .height = h, .shared = shared, .life = newNumber(), .lastDrawn = frame};
        pixels += size_t(w) * h;
        return int(page - pages.begin());
    }
    int addSharedPage(SDL_Point size) {
        int number = addPage(size.x, size.y, true);
        SDL_Point at;
        pages[number].findSpace(WhiteSide + 2 * Border, WhiteSide + 2 * Border, at);
        const std::vector<uint8_t> white(WhiteSide * WhiteSide * 4, 255);
        put(number, at, {WhiteSide, WhiteSide, white.data()});
        return number;
    }
};

Atlas::Atlas() : impl_(std::make_unique<Impl>()) { impl_->addSharedPage(FirstPageSize); }

Atlas::~Atlas() {
    for (Page& p : impl_->pages)
        if (p.texture) SDL_DestroyTexture(p.texture);
}

AtlasRegion Atlas::add(BorderedPixels pixels) {
    if (pixels.bgra.empty()) return white();
    int w = pixels.width + 2 * Border, h = pixels.height + 2 * Border;
    if (std::max(w, h) > LargestShared) return impl_->put(impl_->addPage(w, h, false), {0, 0}, std::move(pixels));
    SDL_Point at;
    for (size_t i = 0; i < impl_->pages.size(); i++)
        if (impl_->pages[i].shared && impl_->pages[i].findSpace(w, h, at))
            return impl_->put(int(i), at, std::move(pixels));
    int number = impl_->addSharedPage({LaterPageSize.x, std::max(LaterPageSize.y, h + WhiteSide + 2 * Border)});
    impl_->pages[number].findSpace(w, h, at);
    return impl_->put(number, at, std::move(pixels));
}

void Atlas::beginFrame(size_t mostPixels) {
    impl_->frame++;
    while (impl_->pixels > mostPixels) {
        // The first page stays, because it has the white square.
        const auto oldest = std::min_element(
            impl_->pages.begin() + 1, impl_->pages.end(),
            [](const Page& a, const Page& b) { return a.life && (!b.life || a.lastDrawn < b.lastDrawn); });
        if (oldest == impl_->pages.end() || !oldest->life || oldest->lastDrawn + 1 >= impl_->frame) return;
        impl_->drop(*oldest);
    }
}

bool Atlas::has(const AtlasRegion& region) const {
    return region.page >= 0 && size_t(region.page) < impl_->pages.size() &&
           impl_->pages[region.page].life == region.life;
}

bool Atlas::isUploaded(const AtlasRegion& region) const {
    return !has(region) || (impl_->pages[region.page].texture && impl_->pages[region.page].waiting.empty());
}

void Atlas::reserve(SDL_Renderer* renderer) {
    const auto hasRoom = [](const Page& page) { return page.shared && page.freeHeight() >= ReservedHeight / 2; };
    if (std::ranges::none_of(impl_->pages, hasRoom))
        texture(renderer, impl_->addSharedPage({LaterPageSize.x, ReservedHeight}));
}

unsigned Atlas::generation() const { return impl_->generation; }

AtlasRegion Atlas::white() const {
    // This point is in the middle of the first page's white square, and still inside that of a smaller page.
    const Vec2 middle = pixel(0) * (Border + WhiteSide * .5f);
    return {0, impl_->pages[0].life, middle, middle};
}

bool Atlas::shared(int page) const { return impl_->pages[page].shared; }

size_t Atlas::pixels() const { return impl_->pixels; }

Vec2 Atlas::pixel(int page) const {
    return {1 / float(impl_->pages[page].width), 1 / float(impl_->pages[page].height)};
}

SDL_Texture* Atlas::texture(SDL_Renderer* renderer, int number) {
    Page& page = impl_->pages[number];
    page.lastDrawn = impl_->frame;
    if (!page.texture) {
        page.texture = impl_->memory.create(renderer, page.width, page.height);
        page.isFilledBySdl = !page.texture;
        if (!page.texture)
            page.texture =
                SDL_CreateTexture(renderer, SDL_PIXELFORMAT_BGRA32, SDL_TEXTUREACCESS_STATIC, page.width, page.height);
        if (!page.texture) throw std::runtime_error(std::string("cannot create an atlas texture: ") + SDL_GetError());
        SDL_SetTextureScaleMode(page.texture, SDL_ScaleModeLinear);
    }
    for (Pixels& p : page.waiting) {
        if (plain) unpremultiply(p.bgra.data(), p.bgra.size() / 4);
        if (page.isFilledBySdl)
            SDL_UpdateTexture(page.texture, &p.area, p.bgra.data(), p.area.w * 4);
        else
            impl_->memory.fill(page.texture, p);
    }
    page.waiting.clear();
    return page.texture;
}

}  // namespace engine
