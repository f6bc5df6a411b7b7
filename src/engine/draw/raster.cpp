#include "engine/draw/raster.h"

#include <SDL.h>
#include <SDL_image.h>
#include <pthread.h>

#include <atomic>
#include <chrono>
#include <cstring>
#include <ctime>
#include <future>
#include <stdexcept>
#include <string_view>
#include <thread>
#include <utility>

#include "engine/base/guard.h"
#include "engine/base/thread_pool.h"
#include "engine/draw/quality.h"

namespace engine {

namespace {

constexpr int LongestSide = 8190;      // with a border, it fits into the textures of any graphics card
constexpr int LongestSoftSide = 1000;  // such a picture shares a texture, because a large one is slow to create
constexpr int SplitFrom = 256;         // pixels of the longer side, from which empty and opaque parts are worth finding
constexpr int Cell = 32;
constexpr unsigned SteadyFrames = 10;

ThreadPool& rasterisers() {
    static ThreadPool threads;
    return threads;
}

using Surface = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;

Surface drawSvg(const std::string& svg, int longerSide) {
    SDL_RWops* text = SDL_RWFromConstMem(svg.data(), int(svg.size()));
    const Surface raw(IMG_LoadSizedSVG_RW(text, longerSide, longerSide), SDL_FreeSurface);
    SDL_RWclose(text);
    return {raw ? SDL_ConvertSurfaceFormat(raw.get(), SDL_PIXELFORMAT_BGRA32, 0) : nullptr, SDL_FreeSurface};
}

/// The library copies the colours of a gradient for each shape that uses it. Elements are found here as it finds them.
bool hasLongGradient(const std::string& svg) {
    constexpr int MostColours = 50;
    constexpr const char* Blanks = " \t\n\v\f\r";
    int colours = 0;
    for (size_t begin = 0, end = 0; (begin = svg.find('<', end)) != svg.npos;) {
        end = std::min(svg.find('>', begin), svg.size());
        const std::string_view element = std::string_view(svg).substr(begin + 1, end - begin - 1);
        const size_t name = std::min(element.find_first_not_of(Blanks), element.size());
        const std::string_view kind = element.substr(name, element.find_first_of(Blanks, name) - name);
        if (kind == "linearGradient" || kind == "radialGradient") colours = 0;
        if (kind == "stop") colours++;
        if (colours > MostColours) return true;
    }
    return false;
}

/// Tiny dashes, one huge path or thousands of paths in a hostile picture could take gigabytes.
bool fitsIntoMemory(const std::string& svg) {
    // The whole street of the build-up event is one picture of 2 MB.
    constexpr size_t LongestPicture = 4'000'000, LongestAttribute = 12'000;
    if (svg.size() > LongestPicture || svg.find("dasharray") != svg.npos || hasLongGradient(svg)) return false;
    size_t end = 0;
    for (size_t quote; (quote = svg.find('"', end)) != svg.npos; end = quote + 1)
        if (quote - end > LongestAttribute) return false;
    return svg.size() - end <= LongestAttribute;
}

/// A hostile picture in a pack can keep the library busy for minutes, and nothing can interrupt it. So each is drawn on
/// a thread of its own, which is left to itself when it takes too long. Returns null then.
Surface drawSvgInTime(const std::string& svg, int longerSide, DrawingTime& shared) {
    constexpr double Most = 3, Free = .5;  // seconds of processor time; what is not free comes out of the shared time
    if (!fitsIntoMemory(svg)) return {nullptr, SDL_FreeSurface};
    std::packaged_task<Surface()> task([=] { return drawSvg(svg, longerSide); });
    std::future<Surface> drawn = task.get_future();
    std::thread thread(std::move(task));
    clockid_t clock{};
    pthread_getcpuclockid(thread.native_handle(), &clock);
    double counted = Free;
    while (drawn.wait_for(std::chrono::milliseconds(100)) == std::future_status::timeout) {
        timespec time{};
        if (clock_gettime(clock, &time) != 0) continue;
        const double used = double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
        if (used <= counted) continue;
        if (used >= Most || !shared.take(used - counted)) {
            const sched_param none{};
            pthread_setschedparam(thread.native_handle(), SCHED_IDLE, &none);  // it must not slow the game
            thread.detach();
            return {nullptr, SDL_FreeSurface};
        }
        counted = used;
    }
    thread.join();
    return drawn.get();
}

uint8_t* pixel(SDL_Surface& s, int x, int y) { return static_cast<uint8_t*>(s.pixels) + size_t(y) * s.pitch + x * 4; }

void multiplyByAlpha(SDL_Surface& s, bool grey) {
    for (int y = 0; y < s.h; y++)
        for (uint8_t *p = pixel(s, 0, y), *end = p + s.w * 4; p != end; p += 4) {
            if (grey) p[0] = p[1] = p[2] = uint8_t((p[0] * 29 + p[1] * 150 + p[2] * 77) >> 8);
            if (p[3] != 255)
                for (int i = 0; i < 3; i++) p[i] = uint8_t((p[i] * p[3] + 127) / 255);
        }
}

/// Where the picture ends within a row or column of pixels, that one is half transparent: it takes the colours beside
/// it, or is left out.
void completeEdges(SDL_Surface& s, Vec2 size) {
    s.w = std::clamp(int(std::lround(size.x)), 1, s.w);
    s.h = std::clamp(int(std::lround(size.y)), 1, s.h);
    if (float(s.w) > size.x && s.w > 1)
        for (int y = 0; y < s.h; y++) std::memcpy(pixel(s, s.w - 1, y), pixel(s, s.w - 2, y), 4);
    if (float(s.h) > size.y && s.h > 1) std::memcpy(pixel(s, 0, s.h - 1), pixel(s, 0, s.h - 2), size_t(s.w) * 4);
}

enum class Fill { Empty, Mixed, Opaque };

Fill fillOf(SDL_Surface& s, const SDL_Rect& r) {
    bool empty = true, opaque = true;
    for (int y = r.y; y < r.y + r.h; y++)
        for (int x = r.x; x < r.x + r.w; x++) {
            uint8_t alpha = pixel(s, x, y)[3];
            empty &= alpha == 0;
            opaque &= alpha == 255;
        }
    return empty ? Fill::Empty : opaque ? Fill::Opaque : Fill::Mixed;
}

/// Returns the bounds of the visible pixels, plus a transparent border where the image has one.
SDL_Rect seen(SDL_Surface& s) {
    int left = s.w, top = s.h, right = 0, bottom = 0;
    for (int y = 0; y < s.h; y++)
        for (int x = 0; x < s.w; x++)
            if (pixel(s, x, y)[3]) {
                left = std::min(left, x), right = std::max(right, x + 1);
                top = std::min(top, y), bottom = y + 1;
            }
    if (right == 0) return {0, 0, 0, 0};
    left = std::max(0, left - 1), top = std::max(0, top - 1);
    return {left, top, std::min(s.w, right + 1) - left, std::min(s.h, bottom + 1) - top};
}

Raster::Part part(const SDL_Rect& r, Fill fill) {
    return {{{float(r.x), float(r.y)}, {float(r.x + r.w), float(r.y + r.h)}}, fill == Fill::Opaque};
}

/// Splits the image into opaque and translucent rectangles, so that empty areas are not drawn.
std::vector<Raster::Part> split(SDL_Surface& s, const SDL_Rect& whole, bool stretches) {
    if (std::max(whole.w, whole.h) < SplitFrom && !stretches) return {part(whole, fillOf(s, whole))};
    int columns = (whole.w + Cell - 1) / Cell, rows = (whole.h + Cell - 1) / Cell;
    auto area = [&](int column, int row, int across, int down) {
        int x = column * Cell, y = row * Cell;
        return SDL_Rect{whole.x + x, whole.y + y, std::min(across * Cell, whole.w - x),
                        std::min(down * Cell, whole.h - y)};
    };
    std::vector<Fill> cells;
    for (int row = 0; row < rows; row++)
        for (int column = 0; column < columns; column++) cells.push_back(fillOf(s, area(column, row, 1, 1)));

    std::vector<Raster::Part> parts;
    for (int row = 0; row < rows; row++)
        for (int column = 0; column < columns; column++) {
            const Fill fill = cells[row * columns + column];
            if (fill == Fill::Empty) continue;
            auto rowIsSame = [&](int r, int across) {
                auto first = cells.begin() + r * columns + column;
                return std::all_of(first, first + across, [&](Fill f) { return f == fill; });
            };
            int across = 1, down = 1;
            while (column + across < columns && cells[row * columns + column + across] == fill) across++;
            while (row + down < rows && rowIsSame(row + down, across)) down++;
            for (int r = row; r < row + down; r++)
                std::fill_n(cells.begin() + r * columns + column, across, Fill::Empty);
            parts.push_back(part(area(column, row, across, down), fill));
        }
    std::partition(parts.begin(), parts.end(), [](const Raster::Part& p) { return p.opaque; });
    return parts;
}

}  // namespace

struct Picture::Source::Version::Image {
    Vec2 size;
    SDL_Rect seen{};
    std::vector<Raster::Part> parts;
    BorderedPixels pixels;  // of `seen`
};

/// Is carried out by the first that needs it: a thread of the pool, or the main thread, which then doesn't wait for
/// other pictures.
struct Picture::Source::Version::Task {
    std::function<Image()> rasterise;
    std::atomic<bool> isTaken = false;
    std::promise<Image> promise;
    std::future<Image> image = promise.get_future();

    explicit Task(std::function<Image()> work) : rasterise(std::move(work)) {}
    void run() {
        if (isTaken.exchange(true)) return;
        try {
            promise.set_value(rasterise());
        } catch (...) {
            promise.set_exception(std::current_exception());
        }
    }
};

Picture::Source::Version::~Version() {
    if (pending_ && pending_->isTaken.exchange(true)) pending_->image.wait();
}

bool Picture::Source::Version::rasterised() const {
    return !pending_ || pending_->image.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
}

Picture::Source::Version::Image Picture::Source::Version::rasterise(const Source& of) const {
    const Vec2 scaled = of.size * (float(pixels_) / std::max(of.size.x, of.size.y));
    Surface s = of.svg.empty() ? Surface(scaledBitmap(of.bitmap, scaled), SDL_FreeSurface)
                               : drawSvgInTime(of.svg, pixels_, *of.slowTime);
    if (!s) throw std::runtime_error(of.name + " can't be drawn, or it takes too long");
    completeEdges(*s, scaled);
    multiplyByAlpha(*s, grey_);
    Image image{.size = {float(s->w), float(s->h)},
                .seen = whole_ ? SDL_Rect{0, 0, s->w, s->h} : seen(*s),
                .parts = {},
                .pixels = {}};
    const SDL_Rect& area = image.seen;
    if (area.w) image.parts = split(*s, area, of.sliced);
    if (!image.parts.empty()) image.pixels = {area.w, area.h, pixel(*s, area.x, area.y), s->pitch};
    return image;
}

const Raster& Picture::Source::Version::raster(Atlas& atlas) {
    if (ready()) return raster_;
    const auto task = std::exchange(pending_, nullptr);
    task->run();
    Image image;
    if (!guard("a picture", [&] { image = task->image.get(); })) return raster_;  // which stays empty
    raster_.size = image.size;
    raster_.parts = std::move(image.parts);
    if (raster_.parts.empty()) return raster_;
    const SDL_Rect area = image.seen;
    raster_.seen = part(area, Fill::Mixed);
    const AtlasRegion& place = raster_.place = atlas.add(std::move(image.pixels));
    // Slightly more than one texel: software drivers copy whole rows quickly, unless rounding makes it slightly less.
    constexpr float whole = 1.000002f;
    raster_.texel = (place.lowerRight - place.upperLeft) * Vec2{whole / area.w, whole / area.h};
    raster_.corner = place.upperLeft - raster_.texel * Vec2{float(area.x), float(area.y)};
    return raster_;
}

std::shared_ptr<Picture::Source::Version> Picture::Source::find(int pixels, const Spec& spec) const {
    const int tolerance = pixels >= SplitFrom ? 1 : 0;  // rounding must not make a large one twice
    for (const auto& v : versions_)
        if (std::abs(v->pixels_ - pixels) <= tolerance && v->grey_ == spec.grey && v->whole_ == spec.whole) return v;
    return nullptr;
}

std::shared_ptr<Picture::Source::Version> Picture::Source::substitute(const Version& coming) const {
    std::shared_ptr<Version> best;
    for (const auto& v : versions_)
        if (v->ready() && v->grey_ == coming.grey_ && v->whole_ == coming.whole_ &&
            (!best || std::abs(v->pixels_ - coming.pixels_) < std::abs(best->pixels_ - coming.pixels_)))
            best = v;
    return best;
}

/// Returns whether this size was requested in several frames in a row.
bool Picture::Source::steady(int pixels, unsigned frame) {
    std::erase_if(requests_, [&](const Request& r) { return r.last + 1 < frame; });
    for (Request& r : requests_)
        if (r.pixels == pixels) {
            r.last = frame;
            return frame - r.since >= SteadyFrames;
        }
    requests_.push_back({pixels, frame, frame});
    return false;
}

std::shared_ptr<Picture::Source::Version> Picture::Source::version(const Spec& spec, const Atlas& atlas,
                                                                   unsigned frame) {
    if (generation_ != atlas.generation()) {
        std::erase_if(versions_, [&](const auto& v) {
            return v->ready() && !v->raster_.parts.empty() && !atlas.has(v->raster_.place);
        });
        generation_ = atlas.generation();
    }
    const float sharpness = drawingQuality == Quality::Lowest ? std::min(.5f, resolution) : resolution;
    const int longest = resolution < 1 ? LongestSoftSide : LongestSide;
    auto pixels = [&](float scale) {
        return std::clamp(int(std::lround(scale * sharpness * std::max(size.x, size.y))), 1, longest);
    };
    // A pulsing picture keeps its raster, and a growing one gets a new raster only in steps.
    float scale = spec.natural;
    while (scale * 1.15f < spec.shown) scale *= 1.5f;
    int wanted = pixels(scale);
    if (spec.shown < spec.natural * .6f && spec.shown > 0) {
        int small = pixels(spec.shown);
        if (auto v = find(small, spec)) return v;
        if (steady(small, frame)) wanted = small;
    }
    if (auto v = find(wanted, spec)) return v;

    std::shared_ptr<Version> near;
    for (auto& v : versions_)
        if (v->grey_ == spec.grey && v->whole_ == spec.whole && v->pixels_ * 10 >= wanted * 9 &&
            v->pixels_ * 2 <= wanted * 3 && (!near || v->pixels_ < near->pixels_))
            near = v;
    if (near && !steady(wanted, frame)) return near;
    // Several new rasters in quick succession mean that the picture is growing, so rasterise it larger.
    if (lastMade_ != frame) madeInARow_ = frame - lastMade_ < SteadyFrames ? madeInARow_ + 1 : 0;
    if (!near && madeInARow_ > 1) wanted = std::min(wanted * 7 / 5, longest);

    auto made = std::make_shared<Version>();
    made->pixels_ = wanted;
    made->grey_ = spec.grey;
    made->whole_ = spec.whole;
    made->pending_ =
        std::make_shared<Version::Task>([this, version = made.get()] { return version->rasterise(*this); });
    rasterisers().run([task = made->pending_] { task->run(); });
    lastMade_ = frame;
    return versions_.emplace_back(std::move(made));
}

}  // namespace engine
