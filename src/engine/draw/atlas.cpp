#include "engine/draw/atlas.h"

#include <SDL.h>
#include <SDL_opengl.h>

#include <algorithm>
#include <cstring>
#include <stdexcept>
#include <vector>

namespace engine {

namespace {

constexpr int Border = 1;  // repeated edge pixels, so that smooth scaling never mixes neighbours
constexpr int WhiteSide = 4;
constexpr int LargestShared = 1024;

// A software driver stalls for a long time to create a large texture. Only the first page is created before the game
// runs, so later pages are small, and higher only when their first picture needs it.
constexpr SDL_Point FirstPageSize{4096, 4096};
constexpr SDL_Point LaterPageSize{LargestShared, 384};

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

/// SDL always asks OpenGL for the same channel order. Software drivers are far slower with that order
/// than with the window's; when no order is requested, they keep that of the uploaded pixels.
void keepOrder(SDL_Renderer* renderer, SDL_Texture* texture, int width, int height) {
    SDL_RendererInfo info;
    if (SDL_GetRendererInfo(renderer, &info) || std::strcmp(info.name, "opengl") != 0) return;
    auto create = reinterpret_cast<decltype(&glTexImage2D)>(SDL_GL_GetProcAddress("glTexImage2D"));
    float across = 0;  // 1, or the width where textures are counted in pixels
    if (!create || SDL_GL_BindTexture(texture, &across, nullptr)) return;
    if (across <= 1) create(GL_TEXTURE_2D, 0, GL_RGBA, width, height, 0, GL_BGRA, GL_UNSIGNED_INT_8_8_8_8_REV, nullptr);
    SDL_GL_UnbindTexture(texture);
}

}  // namespace

void unpremultiply(uint8_t* colours, size_t count) {
    for (uint8_t *c = colours, *end = c + count * 4; c != end; c += 4)
        if (int alpha = c[3]; alpha != 0 && alpha != 255)
            for (int i = 0; i < 3; i++) c[i] = uint8_t(std::min(255, (c[i] * 255 + alpha / 2) / alpha));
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

    void drop(Page& page) {
        if (page.texture) SDL_DestroyTexture(page.texture);
        pixels -= size_t(page.width) * page.height;
        page = {};
        generation = newNumber();
    }
    AtlasRegion put(int number, SDL_Point at, int w, int h, const uint8_t* bgra, int rowBytes) {
        Page& page = pages[number];
        int fullWidth = w + 2 * Border, fullHeight = h + 2 * Border;
        Pixels copy{{at.x, at.y, fullWidth, fullHeight}, std::vector<uint8_t>(size_t(fullWidth) * fullHeight * 4)};
        for (int y = 0; y < fullHeight; y++) {
            const uint8_t* from = bgra + size_t(std::clamp(y - Border, 0, h - 1)) * rowBytes;
            uint8_t* to = copy.bgra.data() + size_t(y) * fullWidth * 4;
            std::memcpy(to, from, 4);
            std::memcpy(to + 4 * Border, from, size_t(w) * 4);
            std::memcpy(to + size_t(w + Border) * 4, from + size_t(w - 1) * 4, 4);
        }
        page.waiting.push_back(std::move(copy));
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
    int addSharedPage(int pictureHeight = 0) {
        const SDL_Point size = pages.empty() ? FirstPageSize : LaterPageSize;
        int number = addPage(size.x, std::max(size.y, pictureHeight + WhiteSide + 2 * Border), true);
        SDL_Point at;
        pages[number].findSpace(WhiteSide + 2 * Border, WhiteSide + 2 * Border, at);
        const std::vector<uint8_t> white(WhiteSide * WhiteSide * 4, 255);
        put(number, at, WhiteSide, WhiteSide, white.data(), WhiteSide * 4);
        return number;
    }
};

Atlas::Atlas() : impl_(std::make_unique<Impl>()) { impl_->addSharedPage(); }

Atlas::~Atlas() {
    for (Page& p : impl_->pages)
        if (p.texture) SDL_DestroyTexture(p.texture);
}

AtlasRegion Atlas::add(int width, int height, const uint8_t* pixels, int rowBytes) {
    if (width <= 0 || height <= 0) return white();
    if (rowBytes == 0) rowBytes = width * 4;
    int w = width + 2 * Border, h = height + 2 * Border;
    if (std::max(w, h) > LargestShared)
        return impl_->put(impl_->addPage(w, h, false), {0, 0}, width, height, pixels, rowBytes);
    SDL_Point at;
    for (size_t i = 0; i < impl_->pages.size(); i++)
        if (impl_->pages[i].shared && impl_->pages[i].findSpace(w, h, at))
            return impl_->put(int(i), at, width, height, pixels, rowBytes);
    int number = impl_->addSharedPage(h);
    impl_->pages[number].findSpace(w, h, at);
    return impl_->put(number, at, width, height, pixels, rowBytes);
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
        page.texture =
            SDL_CreateTexture(renderer, SDL_PIXELFORMAT_BGRA32, SDL_TEXTUREACCESS_STATIC, page.width, page.height);
        if (!page.texture) throw std::runtime_error(std::string("cannot create an atlas texture: ") + SDL_GetError());
        SDL_SetTextureScaleMode(page.texture, SDL_ScaleModeLinear);
        keepOrder(renderer, page.texture, page.width, page.height);
    }
    for (Pixels& p : page.waiting) {
        if (plain) unpremultiply(p.bgra.data(), p.bgra.size() / 4);
        SDL_UpdateTexture(page.texture, &p.area, p.bgra.data(), p.area.w * 4);
    }
    page.waiting.clear();
    return page.texture;
}

}  // namespace engine
