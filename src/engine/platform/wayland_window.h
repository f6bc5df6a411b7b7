// What SDL 2 lacks on a Wayland desktop. It neither notices that a window is hidden, nor brings it to the front for
// another program, nor lets the screen lock again.
#pragma once
#include <chrono>
#include <cstdint>
#include <memory>
#include <string>

struct SDL_Window;

namespace engine {

/// Returns whether SDL uses Wayland, and not X11 or no display.
bool isOnWayland();

/// Returns how many pixels the screens of a Wayland desktop have together, or 0 on another desktop.
int64_t pixelsOfWaylandDesktop();

class WaylandWindow {
public:
    /// Returns null for a window on another kind of desktop.
    static std::unique_ptr<WaylandWindow> of(SDL_Window*);
    ~WaylandWindow();
    WaylandWindow(const WaylandWindow&) = delete;

    /// The desktop gives the token to a program that the user has just started, or whose notification was clicked.
    void bringToFront(const std::string& token);

    /// Returns false when the desktop can't do it in this way.
    bool keepScreenOn(bool);

    /// Call it right before the window shows a new frame. The desktop answers when somebody can see it.
    void expectFrame();
    bool isHidden() const;    // the desktop hasn't shown the last frame for a while
    bool needsFrame() const;  // only another frame can tell whether the window is hidden by now

private:
    struct Desktop;
    using Time = std::chrono::steady_clock::time_point;
    explicit WaylandWindow(std::unique_ptr<Desktop>);

    std::unique_ptr<Desktop> desktop_;
    Time asked_{};
};

}  // namespace engine
