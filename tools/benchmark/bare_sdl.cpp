/*
 * Packs the sprites' pictures into one texture, then collects each frame's sprites as triangles in
 * shared lists and sends them to SDL in a single call over the background. scene() decides what
 * appears by calling draw and write, and the Meter gives the time and ends the loop. The texture
 * coordinates rest on a sheet of 1024 by 320, so makeSheet, draw and the positions that scene()
 * uses must change together.
 */
#include "bare_sdl.h"

#include <SDL.h>
#include <SDL_image.h>

#include <stdexcept>
#include <string>
#include <vector>

#include "meter.h"
#include "scene.h"

namespace {

// Height 0 lets SDL_image keep the drawing's proportions. The caller owns the surface and has to
// free it.
SDL_Surface* load(const std::string& name, int width) {
    SDL_RWops* file = SDL_RWFromFile(("tools/benchmark/art/" + name + ".svg").c_str(), "rb");
    SDL_Surface* picture = file ? IMG_LoadSizedSVG_RW(file, width, 0) : nullptr;
    if (!picture) throw std::runtime_error("can't draw " + name + ": " + SDL_GetError());
    SDL_RWclose(file);
    return picture;
}

/// All pictures on one texture, where `scene` expects them.
SDL_Texture* makeSheet(SDL_Renderer* renderer) {
    SDL_Surface* sheet = SDL_CreateRGBSurfaceWithFormat(0, 1024, 320, 32, SDL_PIXELFORMAT_ARGB8888);
    const auto put = [&](const std::string& name, int width, int x, int y) {
        SDL_Surface* picture = load(name, width);
        // Copies colour and alpha unchanged. Blending onto the empty sheet would darken the soft
        // edges, which are blended again on the screen.
        SDL_SetSurfaceBlendMode(picture, SDL_BLENDMODE_NONE);
        SDL_Rect at{x, y, 0, 0};
        SDL_BlitSurface(picture, nullptr, sheet, &at);
        SDL_FreeSurface(picture);
    };
    // Cells start 128 apart, so the eighth part covers 896 to 996, and the gaps keep linear
    // filtering from picking up a neighbour.
    for (int i = 0; i < 8; i++) put("part", 100, 128 * i, 0), put("icon", 96, 128 * i, 160);
    put("particle", 24, 0, 264);
    SDL_Texture* texture = SDL_CreateTextureFromSurface(renderer, sheet);
    SDL_FreeSurface(sheet);
    return texture;
}

}  // namespace

void timeBareSdl(int width, int height) {
    Meter meter;
    SDL_Init(SDL_INIT_VIDEO);
    // SDL reads this hint when a texture is created, so it has to come before the first one.
    SDL_SetHint(SDL_HINT_RENDER_SCALE_QUALITY, "linear");
    SDL_Window* window = SDL_CreateWindow("sdl", 0, 0, width, height, SDL_WINDOW_BORDERLESS);
    SDL_Renderer* renderer = SDL_CreateRenderer(window, -1, SDL_RENDERER_ACCELERATED);
    if (!renderer) throw std::runtime_error(std::string("no renderer: ") + SDL_GetError());
    SDL_RenderSetLogicalSize(renderer, 2424, 1080);
    SDL_Surface* painted = load("background", 2424);
    SDL_Texture* background = SDL_CreateTextureFromSurface(renderer, painted);
    // The background fills the whole logical screen, so it needs no blending and replaces the
    // clear that the loop does without.
    SDL_SetTextureBlendMode(background, SDL_BLENDMODE_NONE);
    SDL_FreeSurface(painted);
    SDL_Texture* sheet = makeSheet(renderer);

    std::vector<SDL_Vertex> corners;
    std::vector<int> order;
    const auto draw = [&](const Sprite& s) {
        const float c = std::cos(s.turn) * s.scale, n = std::sin(s.turn) * s.scale;
        const int first = int(corners.size());
        for (int i = 0; i < 4; i++) {
            // The corners run top left, top right, bottom left, bottom right. Subtracting px and
            // py first makes the sprite turn and scale about that point, which lands on s.x, s.y.
            const float dx = i % 2 ? s.w : 0, dy = i / 2 ? s.h : 0, x = dx - s.px, y = dy - s.py;
            corners.push_back({{s.x + x * c - y * n, s.y + x * n + y * c},
                               {255, 255, 255, Uint8(s.alpha * 255)},
                               {(s.u + dx) / 1024, (s.v + dy) / 320}});
        }
        // Two triangles share the edge between corners 1 and 2. The second sprite starts at 4 and
        // adds 4, 5, 6, 6, 5, 7.
        for (int i : {0, 1, 2, 2, 1, 3}) order.push_back(first + i);
    };
    const auto write = [&](float x, float y, const std::string& words) {  // letters cost as much as any other sprite
        for (size_t i = 0; i < words.size(); i++) draw(Sprite{0, 264, 18, 24, x + 18 * float(i), y, 0, 0});
    };
    do {
        for (SDL_Event e; SDL_PollEvent(&e);) {
        }
        corners.clear();
        order.clear();
        scene(meter.time(), draw, write);
        SDL_RenderCopy(renderer, background, nullptr, nullptr);
        SDL_RenderGeometry(renderer, sheet, corners.data(), int(corners.size()), order.data(), int(order.size()));
        SDL_RenderPresent(renderer);
    } while (meter.frame());
    SDL_Quit();
}
