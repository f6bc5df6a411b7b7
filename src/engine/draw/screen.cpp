#include "engine/draw/screen.h"

#include <SDL.h>
#include <SDL_image.h>

#include <stdexcept>

#include "engine/draw/frame.h"
#include "engine/draw/raster.h"

namespace engine {

namespace {

constexpr size_t MostPixels = 96u << 20;  // of all atlas pages; four bytes each

[[noreturn]] void fail(const std::string& what) { throw std::runtime_error(what + ": " + SDL_GetError()); }

}  // namespace

struct Screen::Inside {
    struct Video {
        Video() {
            if (SDL_InitSubSystem(SDL_INIT_VIDEO)) fail("no display");
            // Nothing here needs depth. Without it, drivers that draw by processor can skip what is painted over.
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
    Atlas atlas;
    Frame frame;
    Vec2 pixels;  // of the window
    float scale;  // pixels for a reference pixel

    Inside(Pictures& pictures, Fonts& fonts) : frame(atlas, pictures, fonts) {}

    void measure() {
        int w, h;
        if (SDL_GetRendererOutputSize(renderer.get(), &w, &h)) fail("no picture size");
        pixels = {float(std::max(1, w)), float(std::max(1, h))};
        scale = std::min(pixels.x / DesignedView.x, pixels.y / DesignedView.y);
        frame.resize(pixels, scale);
    }
};

Screen::Screen(Kind kind, const std::string& title, int width, int height, Pictures& pictures, Fonts& fonts) {
    if (kind == Kind::Offscreen) SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    SDL_SetHint(SDL_HINT_RENDER_BATCHING, "1");
    inside_ = std::make_unique<Inside>(pictures, fonts);
    Uint32 look = kind == Kind::Window ? SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI : SDL_WINDOW_HIDDEN;
    inside_->window.reset(
        SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height, look));
    if (!inside_->window) fail("no window");
    Uint32 pace = kind == Kind::Window ? SDL_RENDERER_PRESENTVSYNC : 0;
    inside_->renderer.reset(SDL_CreateRenderer(inside_->window.get(), -1, pace));
    SDL_RendererInfo info;
    if (!inside_->renderer || SDL_GetRendererInfo(inside_->renderer.get(), &info)) fail("no way to draw");
    inside_->atlas.plain = info.flags & SDL_RENDERER_SOFTWARE;  // without OpenGL
    inside_->measure();
    // The large page takes a moment to make, which a scene's first frame doesn't have.
    inside_->atlas.texture(inside_->renderer.get(), 0);
}

Screen::~Screen() = default;

Vec2 Screen::view() const { return inside_->pixels / inside_->scale; }

Vec2 Screen::toView(Vec2 windowPixel) const {
    int w, h;
    SDL_GetWindowSize(inside_->window.get(), &w, &h);  // counts differently where pixels are small
    Vec2 part{windowPixel.x / float(std::max(1, w)), windowPixel.y / float(std::max(1, h))};
    return Vec2{part.x - .5f, .5f - part.y} * view();
}

bool Screen::minimised() const { return SDL_GetWindowFlags(inside_->window.get()) & SDL_WINDOW_MINIMIZED; }

void Screen::setMinimumSize(int width, int height) { SDL_SetWindowMinimumSize(inside_->window.get(), width, height); }

void Screen::setIcon(const Picture& picture) {
    constexpr int Width = 128;
    const std::string& svg = picture.source->svg;
    SDL_RWops* text = SDL_RWFromConstMem(svg.data(), int(svg.size()));
    SDL_Surface* icon = IMG_LoadSizedSVG_RW(text, Width, 0);
    SDL_RWclose(text);
    if (!icon) fail("can't draw the icon " + picture.name);
    SDL_SetWindowIcon(inside_->window.get(), icon);
    SDL_FreeSurface(icon);
}

void Screen::toggleFullScreen() {
    const bool isFullScreen = SDL_GetWindowFlags(inside_->window.get()) & SDL_WINDOW_FULLSCREEN;
    SDL_SetWindowFullscreen(inside_->window.get(), isFullScreen ? 0 : SDL_WINDOW_FULLSCREEN_DESKTOP);
}

void Screen::resized() { inside_->measure(); }

void Screen::draw(Colour background, const std::function<void(Painter&)>& paint) {
    if (inside_->atlas.pixels() > MostPixels) inside_->atlas.clear();
    inside_->frame.begin(background);
    paint(inside_->frame);
    inside_->frame.finish();
    inside_->frame.show(inside_->renderer.get());
    SDL_RenderPresent(inside_->renderer.get());
}

void Screen::save(const std::string& file) {
    int w = int(inside_->pixels.x), h = int(inside_->pixels.y);
    std::unique_ptr<SDL_Surface, void (*)(SDL_Surface*)> picture(
        SDL_CreateRGBSurfaceWithFormat(0, w, h, 24, SDL_PIXELFORMAT_RGB24), SDL_FreeSurface);
    inside_->frame.show(inside_->renderer.get());  // once more: what was presented is gone
    if (!picture ||
        SDL_RenderReadPixels(inside_->renderer.get(), nullptr, SDL_PIXELFORMAT_RGB24, picture->pixels, picture->pitch))
        fail("the screen can't be read");
    if (IMG_SavePNG(picture.get(), file.c_str())) fail("can't write " + file);
}

void Screen::prepare(const Picture& picture, Vec2 referencePixels) { inside_->frame.prepare(picture, referencePixels); }

bool Screen::preparing() const { return Picture::Source::busy(); }

int Screen::drawCalls() const { return inside_->frame.drawCalls(); }

}  // namespace engine
