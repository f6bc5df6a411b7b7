// The render target: a window, or an off-screen image.
#pragma once
#include <functional>
#include <memory>
#include <string>

#include "engine/draw/painter.h"

namespace engine {

class Fonts;
struct TextBlock;

class Screen {
public:
    enum class Kind { Window, Offscreen };

    /// The view is always 1080 reference pixels high, or 2424 wide on narrow windows, and is centred on the origin.
    Screen(Kind, const std::string& title, int width, int height, Pictures&, Fonts&);
    ~Screen();

    Vec2 view() const;                // the visible size in reference pixels
    static Vec2 viewOf(Vec2 window);  // the same for any window of this size in pixels
    /// Converts a window position to reference pixels, y up, with 0 in the middle.
    Vec2 toView(Vec2 windowPixel) const;
    Vec2 toWindow(Vec2 inView) const;  // the inverse
    bool minimised() const;            // on Wayland, also on a workspace that isn't shown
    void setMinimumSize(int width, int height);
    void setIcon(const Picture&);
    void toggleFullScreen();
    bool isFullScreen() const;
    Vec2 windowSize() const;  // in the desktop's units, which can be larger than pixels
    /// Also restores a minimised window. A Wayland desktop wants the token that it gave to the program that asks.
    void bringToFront(const std::string& activationToken);
    void keepOn(bool);  // keeps the computer from locking and sleeping
    void resized();     // call it when the window's size has changed
    void invalidate();  // call it when the system may have lost what the window shows

    /// Draws one frame, and returns whether it differs from what the window shows already. Transforms passed to the
    /// Painter are in world units of 100 reference pixels.
    bool draw(Colour background, const std::function<void(Painter&)>&);
    /// Saves the last frame as a PNG file.
    void save(const std::string& file);
    /// Starts rasterising a picture on another thread. Drawing blocks on a picture that is not ready. If it will be
    /// shown `soon`, the next frames also upload it.
    void prepare(const Picture&, Vec2 referencePixels, bool soon = true);
    void prepare(const TextBlock&);  // draws its letters, but doesn't show them
    bool preparing() const;          // true until the next frames have uploaded the pictures that they need soon
    /// Call it when a scene has opened. It frees what the last one never showed, and makes room for what follows.
    void beginScene();
    /// From now on, a picture that is needed in a new size is drawn in another one until that is ready.
    void useSubstitutes();
    int drawCalls() const;        // of the last frame
    size_t pictureBytes() const;  // the memory of all pictures and letters that are ready to draw

private:
    struct Impl;
    std::unique_ptr<Impl> impl_;
};

}  // namespace engine
