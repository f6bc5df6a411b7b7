// Runs the game in a desktop window.
#pragma once
#include <filesystem>
#include <optional>
#include <string>

namespace engine {

struct WindowSize {
    int width = 0, height = 0;
    bool operator==(const WindowSize&) const = default;
};

struct WindowOptions {
    std::string title;
    std::string icon;                // the name of a picture
    std::optional<WindowSize> size;  // without one, the window gets its last size, or initialWindowSize()
    std::filesystem::path memory{};  // the file in which it keeps its size and full screen until the next start
};

/// Below this size, texts can no longer be read.
constexpr WindowSize MinimumWindowSize{808, 360};

/// Returns the largest size of the game's proportions that leaves a margin on a desktop of this size.
WindowSize initialWindowSize(WindowSize desktop);

/// The system shows this name beside the game's volume, and as the reason why the screen stays on. Call it before the
/// game opens the sound device.
void nameProgram(const std::string&);

/// Returns when the player or the game quits. Throws when no window can be opened. F11 toggles full screen.
void runInWindow(const WindowOptions&);
/// Wayland desktops need the token that they gave to another program, or for a clicked notification.
void bringWindowToFront(const std::string& activationToken);

/// Shows a message box and waits until the user closes it. Does nothing without a display.
void showErrorBox(const std::string& title, const std::string& message);

/// Opens the address in the user's browser or app store.
void openPage(const std::string& address);

}  // namespace engine
