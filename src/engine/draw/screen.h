// A window or an off-screen picture of the game.
#pragma once
#include <functional>
#include <memory>
#include <string>

#include "engine/draw/painter.h"

namespace engine {

class Fonts;

class Screen {
public:
    enum class Kind { Window, Offscreen };

    /// The view is always 1080 reference pixels high, or 2424 wide on narrow windows, and is centred on the origin.
    Screen(Kind, const std::string& title, int width, int height, Pictures&, Fonts&);
    ~Screen();

    Vec2 view() const;  // the visible reference pixels
    /// From the window's upper left corner to reference pixels, y up, 0 in the middle.
    Vec2 toView(Vec2 windowPixel) const;
    bool minimised() const;
    void setMinimumSize(int width, int height);
    void setIcon(const Picture&);
    void toggleFullScreen();
    void resized();  // the window's size has changed

    /// Draws one frame. Places handed to the Painter are in world units of 100 reference pixels.
    void draw(Colour background, const std::function<void(Painter&)>&);
    /// The last frame as a PNG.
    void save(const std::string& file);
    /// Begins to rasterise, on other threads, what will be shown soon; drawing waits for what isn't ready.
    void prepare(const Picture&, Vec2 referencePixels);
    bool preparing() const;  // some of it isn't ready
    int drawCalls() const;   // of the last frame

private:
    struct Inside;
    std::unique_ptr<Inside> inside_;
};

}  // namespace engine
