/*
 * Owns the SDL window, its renderer, the atlas and the painter that together show each frame. A
 * draw first collects what the caller paints, and goes to the renderer only if the result differs
 * from the last frame or the window has lost it. Three units meet here: the desktop's window
 * units, the renderer's pixels and reference pixels. The scale between the last two is measured
 * when the window is created and again after each reported resize. On Wayland, a helper object
 * answers for some window states that SDL is asked for elsewhere.
 */
#include "engine/draw/screen.h"

#include <SDL.h>
#include <SDL_image.h>

#include <stdexcept>
#include <string_view>
#include <utility>

#include "engine/draw/frame_painter.h"
#include "engine/draw/raster.h"
#include "engine/platform/wayland_window.h"

namespace engine {

namespace {

// 48 << 20 is 50,331,648 pixels, so the pages take 192 MiB at four bytes each.
constexpr size_t MostPixels = 48u << 20;  // of all atlas pages, unless one frame needs more; four bytes each

// The smaller ratio wins, so the designed view fits in both directions and the other direction
// shows more than it. A window of twice the designed width but just the designed height has scale
// 1 and a view twice as wide.
float scaleOf(Vec2 window) { return std::min(window.x / DesignedView.x, window.y / DesignedView.y); }

// Call it right after the failing call, because a later SDL error would replace the message.
[[noreturn]] void fail(const std::string& what) { throw std::runtime_error(what + ": " + SDL_GetError()); }

}  // namespace

// The order of the members matters, as they are destroyed from last to first: the painter and the
// atlas go before the renderer, that before the window, and the video subsystem is shut down last.
struct Screen::Impl {
    struct Video {
        Video() {
            if (SDL_InitSubSystem(SDL_INIT_VIDEO)) fail("no display");
            // Nothing here needs depth. Without it, software drivers can skip what is painted over.
            SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
        }
        ~Video() { SDL_QuitSubSystem(SDL_INIT_VIDEO); }
    };
    struct Deleter {
        void operator()(SDL_Window* w) const { SDL_DestroyWindow(w); }
        void operator()(SDL_Renderer* r) const { SDL_DestroyRenderer(r); }
    };

    Video video;
    std::unique_ptr<SDL_Window, Deleter> window;
    std::unique_ptr<SDL_Renderer, Deleter> renderer;
    std::unique_ptr<WaylandWindow> wayland;  // null on other desktops
    Atlas atlas;
    FramePainter frame;
    Vec2 pixels;           // of the window
    float scale;           // pixels per reference pixel
    bool isValid = false;  // the window shows the last frame

    Impl(Pictures& pictures, Fonts& fonts) : frame(atlas, pictures, fonts) {}

    // At least 1 in each direction, because toView() divides by it.
    Vec2 windowSize() const {  // differs from the pixel size on high-DPI displays
        int w, h;
        SDL_GetWindowSize(window.get(), &w, &h);
        return {float(std::max(1, w)), float(std::max(1, h))};
    }
    // Needs the renderer, and must run before anything reads `pixels` or `scale`, which have no
    // useful value until then. The lower limit of 1 keeps the scale above zero, by which viewOf()
    // divides.
    void measure() {
        int w, h;
        if (SDL_GetRendererOutputSize(renderer.get(), &w, &h)) fail("no picture size");
        pixels = {float(std::max(1, w)), float(std::max(1, h))};
        scale = scaleOf(pixels);
        frame.resize(pixels, scale);
    }
    bool has(SDL_WindowFlags flag) const { return SDL_GetWindowFlags(window.get()) & flag; }
};

Screen::Screen(Kind kind, const std::string& title, int width, int height, Pictures& pictures, Fonts& fonts) {
    // Both hints come before Impl, whose Video member starts the subsystem and thereby chooses the
    // driver.
    if (kind == Kind::Offscreen) SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    SDL_SetHint(SDL_HINT_RENDER_BATCHING, "1");
    impl_ = std::make_unique<Impl>(pictures, fonts);
    // SDL falls back to this driver when it reaches no display.
    if (kind == Kind::Window && !SDL_GetHint(SDL_HINT_VIDEODRIVER) &&
        SDL_GetCurrentVideoDriver() == std::string_view("offscreen"))
        throw std::runtime_error("there is no display that it can reach");
    Uint32 look = kind == Kind::Window ? SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI : SDL_WINDOW_HIDDEN;
    impl_->window.reset(
        SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height, look));
    if (!impl_->window) fail("no window");
    // With vertical sync, presenting waits for the display. An off-screen image has no such pace
    // to keep.
    Uint32 pace = kind == Kind::Window ? SDL_RENDERER_PRESENTVSYNC : 0;
    impl_->renderer.reset(SDL_CreateRenderer(impl_->window.get(), -1, pace));
    SDL_RendererInfo info;
    if (!impl_->renderer || SDL_GetRendererInfo(impl_->renderer.get(), &info)) fail("no renderer");
    impl_->atlas.plain = info.flags & SDL_RENDERER_SOFTWARE;  // without OpenGL
    impl_->wayland = WaylandWindow::of(impl_->window.get());
    impl_->measure();
    // Creating the first atlas page is slow, so do it now instead of in a scene's first frame.
    impl_->atlas.texture(impl_->renderer.get(), 0);
}

Screen::~Screen() = default;

Vec2 Screen::view() const { return viewOf(impl_->pixels); }

Vec2 Screen::viewOf(Vec2 window) { return window / scaleOf(window); }

// A point a quarter of the way from the left and from the top has part (.25, .25), which becomes
// (-.25, .25) of the view: left of the middle and above it.
Vec2 Screen::toView(Vec2 windowPixel) const {
    const Vec2 part = windowPixel / impl_->windowSize();
    return Vec2{part.x - .5f, .5f - part.y} * view();
}

Vec2 Screen::toWindow(Vec2 inView) const {
    const Vec2 part = inView / view();
    return Vec2{part.x + .5f, .5f - part.y} * impl_->windowSize();
}

bool Screen::minimised() const {
    return impl_->has(SDL_WINDOW_MINIMIZED) || (impl_->wayland && impl_->wayland->isHidden());
}

void Screen::setMinimumSize(int width, int height) {
    // A tiling Wayland desktop may still make the window smaller, and SDL would then draw beyond its edges.
    if (!impl_->wayland) SDL_SetWindowMinimumSize(impl_->window.get(), width, height);
}

// Height 0 lets the library derive it from the width and the picture's proportions. SDL keeps its
// own copy of the icon, so the surface is freed here.
void Screen::setIcon(const Picture& picture) {
    constexpr int Width = 128;
    const std::string& svg = picture.source->svg;
    SDL_RWops* text = SDL_RWFromConstMem(svg.data(), int(svg.size()));
    SDL_Surface* icon = IMG_LoadSizedSVG_RW(text, Width, 0);
    SDL_RWclose(text);
    if (!icon) fail("can't draw the icon " + picture.name);
    SDL_SetWindowIcon(impl_->window.get(), icon);
    SDL_FreeSurface(icon);
}

void Screen::bringToFront(const std::string& activationToken) {
    if (impl_->has(SDL_WINDOW_MINIMIZED)) SDL_RestoreWindow(impl_->window.get());
    if (impl_->wayland && !activationToken.empty()) impl_->wayland->bringToFront(activationToken);
    SDL_RaiseWindow(impl_->window.get());  // also for a token that is too old
}

// SDL's screen saver is switched only if Wayland didn't take care of it, and only if its state has
// to change.
void Screen::keepOn(bool on) {
    if (impl_->wayland && impl_->wayland->keepScreenOn(on)) return;
    if (on == bool(SDL_IsScreenSaverEnabled())) on ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver();
}

void Screen::toggleFullScreen() {
    SDL_SetWindowFullscreen(impl_->window.get(), isFullScreen() ? 0 : SDL_WINDOW_FULLSCREEN_DESKTOP);
}

// The desktop full-screen mode includes this flag's bit, so the test also recognises what
// toggleFullScreen() sets.
bool Screen::isFullScreen() const { return impl_->has(SDL_WINDOW_FULLSCREEN); }

Vec2 Screen::windowSize() const { return impl_->windowSize(); }

void Screen::resized() { impl_->measure(); }

void Screen::invalidate() { impl_->isValid = false; }

// The painting is done even if nothing is shown afterwards, because only the finished frame can be
// compared with the last one.
bool Screen::draw(Colour background, const std::function<void(Painter&)>& paint) {
    impl_->atlas.beginFrame(MostPixels);
    impl_->frame.begin(background);
    impl_->frame.uploadPrepared(impl_->renderer.get());
    paint(impl_->frame);
    impl_->frame.finish();
    WaylandWindow* wayland = impl_->wayland.get();
    // Without the input focus, an unchanged frame is presented too if the Wayland helper needs
    // one.
    if (wayland && !impl_->has(SDL_WINDOW_INPUT_FOCUS) && wayland->needsFrame()) invalidate();
    // The exchange marks the window as valid on both paths. After invalidate() it yields false, so
    // the frame is shown without asking whether it changed.
    if (std::exchange(impl_->isValid, true) && !impl_->frame.changed()) return false;
    impl_->frame.show(impl_->renderer.get());
    if (wayland) wayland->expectFrame();
    SDL_RenderPresent(impl_->renderer.get());
    return true;
}

void Screen::save(const std::string& file) {
    int w = int(impl_->pixels.x), h = int(impl_->pixels.y);
    std::unique_ptr<SDL_Surface, void (*)(SDL_Surface*)> picture(
        SDL_CreateRGBSurfaceWithFormat(0, w, h, 24, SDL_PIXELFORMAT_RGB24), SDL_FreeSurface);
    impl_->frame.show(impl_->renderer.get());  // draw again: presenting has discarded the back buffer
    // The pitch is passed along because rows are padded to four bytes: 5 pixels take 15 bytes, but
    // the next row starts after 16.
    if (!picture ||
        SDL_RenderReadPixels(impl_->renderer.get(), nullptr, SDL_PIXELFORMAT_RGB24, picture->pixels, picture->pitch))
        fail("the screen can't be read");
    if (IMG_SavePNG(picture.get(), file.c_str())) fail("can't write " + file);
}

void Screen::prepare(const Picture& picture, Vec2 referencePixels, bool soon) {
    impl_->frame.prepare(picture, referencePixels, soon);
}

// Discarding comes first, so that the atlas makes room after the unused pictures are given up.
void Screen::beginScene() {
    impl_->frame.discardUnused();
    impl_->atlas.reserve(impl_->renderer.get());
}

void Screen::prepare(const TextBlock& text) { impl_->frame.prepare(text); }

bool Screen::preparing() const { return impl_->frame.preparing(); }

// Nothing in this class switches it off again.
void Screen::useSubstitutes() { impl_->frame.usesSubstitutes = true; }

size_t Screen::pictureBytes() const { return impl_->atlas.pixels() * 4; }

int Screen::drawCalls() const { return impl_->frame.drawCalls(); }

}  // namespace engine
