#include "engine/loop/window.h"

#include <SDL.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <string_view>
#include <thread>

#include "engine/assets/media.h"
#include "engine/draw/screen.h"
#include "engine/input/focus.h"
#include "engine/input/input.h"
#include "engine/input/text_input.h"
#include "engine/loop/picture_preparation.h"
#include "engine/platform/clipboard.h"
#include "engine/platform/storage.h"
#include "engine/platform/wayland_window.h"
#include "engine/scene/frame_rate.h"
#include "engine/scene/game.h"
#include "engine/sound/mixer.h"
#include "engine/view/camera.h"
#include "engine/view/canvas.h"

namespace engine {

using namespace std::chrono_literals;

namespace {

// In seconds. After a longer stall, the game continues where it was instead of jumping ahead.
constexpr double LongestFrame = .1;

/// Limits the frame rate. Most frames also wait for vsync, but not those that change nothing.
class FramePace {
public:
    void wait() {
        std::this_thread::sleep_until(next_);
        if (!isFullFrameRate()) {
            SDL_WaitEventTimeout(nullptr, int(decorativePause() / 1ms));  // an event is answered at once
            next_ = Clock::now();
        }
        next_ = std::max(next_ + ShortestFrame, Clock::now());
        frameBegan_ = std::clock();
    }

private:
    /// Without a graphics card, a frame is expensive. Decoration then moves less often, to take a quarter of a core.
    std::chrono::microseconds decorativePause() const {
        const std::chrono::microseconds used{(std::clock() - frameBegan_) * 1'000'000 / CLOCKS_PER_SEC};
        return std::clamp(4 * used - ShortestFrame, ShortestFrame, 3 * ShortestFrame);
    }

    using Clock = std::chrono::steady_clock;
    // Slightly less than a sixtieth of a second, so that a screen with 60 frames a second never waits for this.
    static constexpr std::chrono::microseconds ShortestFrame{16'640};
    Clock::time_point next_{};
    std::clock_t frameBegan_ = 0;  // in processor time of all threads
};

double secondsSinceBoot() {  // includes the time that the computer was suspended
    timespec time{};
    clock_gettime(CLOCK_BOOTTIME, &time);
    return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
}

std::string nameOf(SDL_Keycode key) {
    if (key == SDLK_ESCAPE || key == SDLK_AC_BACK) return "back";
    std::string name = SDL_GetKeyName(key);
    std::ranges::transform(name, name.begin(), [](unsigned char letter) { return char(std::tolower(letter)); });
    return name;
}

/// Returns whether this is the key of a Latin letter. A keyboard with another script has it in the same place.
bool isLetter(const SDL_Keysym& key, SDL_Keycode letter, SDL_Scancode place) {
    const bool isLatin = key.sym < 0x80;
    return isLatin ? key.sym == letter : key.scancode == place;
}

/// Returns whether the key does more while it is held down.
bool repeats(SDL_Keycode key) {
    return key == SDLK_BACKSPACE || key == SDLK_DELETE || key == SDLK_LEFT || key == SDLK_RIGHT;
}

class Loop {
public:
    explicit Loop(Screen& screen) : screen_(screen), preparation_(screen) {}

    void handle(const SDL_Event& event) {
        auto& input = state<Input>();
        switch (event.type) {
            case SDL_QUIT:
                game().quit();
                break;
            case SDL_WINDOWEVENT:
                handleWindowEvent(event.window);
                break;
            case SDL_KEYDOWN:
                handleKey(event.key);
                break;
            case SDL_TEXTINPUT:
                state<TextInput>().type(event.text.text);
                break;
            case SDL_TEXTEDITING:
                state<TextInput>().compose(event.edit.text);
                break;
            case SDL_TEXTEDITING_EXT:
                state<TextInput>().compose(event.editExt.text);
                SDL_free(event.editExt.text);
                break;
            // SDL also reports each touch as a mouse event, which is ignored here.
            case SDL_MOUSEBUTTONDOWN:
                if (event.button.which != SDL_TOUCH_MOUSEID && event.button.button == SDL_BUTTON_LEFT)
                    input.press(0, toWorld(event.button.x, event.button.y));
                break;
            case SDL_MOUSEMOTION:
                if (event.motion.which != SDL_TOUCH_MOUSEID && event.motion.state & SDL_BUTTON_LMASK)
                    input.move(0, toWorld(event.motion.x, event.motion.y));
                break;
            case SDL_MOUSEBUTTONUP:
                if (event.button.which != SDL_TOUCH_MOUSEID && event.button.button == SDL_BUTTON_LEFT) input.release(0);
                break;
            case SDL_MOUSEWHEEL:
                input.wheel(toWorld(event.wheel.mouseX, event.wheel.mouseY),
                            {event.wheel.preciseX, event.wheel.preciseY});
                break;
            case SDL_FINGERDOWN:
                input.press(finger(event.tfinger), toWorld(event.tfinger));
                break;
            case SDL_FINGERMOTION:
                input.move(finger(event.tfinger), toWorld(event.tfinger));
                break;
            case SDL_FINGERUP:
                input.release(finger(event.tfinger));
                fingers_[size_t(finger(event.tfinger) - 1)] = 0;
                break;
        }
    }

    /// Starts the system's text input while a field is edited. Otherwise an input method would take the game's keys.
    void followTextField() {
        const Component* field = state<TextInput>().field.get();
        if (field != textField_) {
            SDL_StopTextInput();  // also ends a composition
            if (field) SDL_StartTextInput();
            textField_ = field;
        }
        if (!field) return;
        const SDL_Rect now = toWindow(field->object());
        if (SDL_RectEquals(&now, &textArea_)) return;
        textArea_ = now;
        SDL_SetTextInputRect(&now);  // the input method shows its suggestions beside it
    }

private:
    void handleKey(const SDL_KeyboardEvent& event) {
        auto& input = state<Input>();
        const SDL_Keysym& key = event.keysym;
        const bool control = key.mod & KMOD_CTRL, isEditing = state<TextInput>().field != nullptr;
        if (isEditing &&
            ((control && isLetter(key, SDLK_v, SDL_SCANCODE_V)) || (key.mod & KMOD_SHIFT && key.sym == SDLK_INSERT)))
            input.type(textOnClipboard());
        else if (isEditing && control && isLetter(key, SDLK_a, SDL_SCANCODE_A))
            input.key("select all");
        else if (event.repeat && !(isEditing && repeats(key.sym)))
            return;
        else if (key.sym == SDLK_F11)
            screen_.toggleFullScreen();
        else
            input.key(nameOf(key.sym));
    }
    SDL_Rect toWindow(const Object& object) const {
        const auto at = [&](Vec2 fraction) {
            return screen_.toWindow(viewTransform().inverse(object.world()(object.box().at(fraction))));
        };
        const Vec2 first = at({0, 1}), last = at({1, 0});
        return {int(first.x), int(first.y), int(last.x - first.x), int(last.y - first.y)};
    }
    Vec2 toWorld(int x, int y) const { return viewTransform()(screen_.toView({float(x), float(y)})); }
    Vec2 toWorld(const SDL_TouchFingerEvent& event) const {
        int width = 0, height = 0;
        SDL_GetWindowSize(SDL_GetWindowFromID(event.windowID), &width, &height);
        return toWorld(int(event.x * float(width)), int(event.y * float(height)));
    }
    // Maps SDL's arbitrary finger ids to 1, 2 and so on. Pointer 0 is the mouse.
    int finger(const SDL_TouchFingerEvent& event) {
        auto known = std::ranges::find(fingers_, event.fingerId + 1);
        if (known == fingers_.end()) known = std::ranges::find(fingers_, 0);
        if (known == fingers_.end()) known = fingers_.insert(known, 0);
        *known = event.fingerId + 1;
        return int(known - fingers_.begin()) + 1;
    }
    void handleWindowEvent(const SDL_WindowEvent& event) {
        screen_.invalidate();  // for example, another window may have covered it
        if (event.event == SDL_WINDOWEVENT_SIZE_CHANGED) {
            screen_.resized();
            resizeView(screen_.view());
        }
        if (event.event == SDL_WINDOWEVENT_MINIMIZED) world().each([](Component& c) { c.onPause(true); });
        if (event.event == SDL_WINDOWEVENT_RESTORED) world().each([](Component& c) { c.onPause(false); });
        if (event.event == SDL_WINDOWEVENT_FOCUS_LOST) setFocus(false);
        if (event.event == SDL_WINDOWEVENT_FOCUS_GAINED) setFocus(true);
    }

    Screen& screen_;
    PicturePreparation preparation_;
    std::vector<SDL_FingerID> fingers_;
    const void* textField_ = nullptr;  // the field for which text input runs
    SDL_Rect textArea_{};
};

struct OpenWindow {
    Screen* screen = nullptr;
};

/// SDL 2 prefers X11. A scaled Wayland desktop may offer it fewer pixels than the screens have, and enlarge the
/// picture.
void chooseDisplayDriver() {
    if (SDL_GetHint(SDL_HINT_VIDEODRIVER) || SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return;
    int64_t pixels = 0;
    for (int i = 0; i < SDL_GetNumVideoDisplays(); i++)
        if (SDL_DisplayMode mode; SDL_GetDesktopDisplayMode(i, &mode) == 0) pixels += int64_t(mode.w) * mode.h;
    const bool isX11 = SDL_GetCurrentVideoDriver() == std::string_view("x11");
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
    if (isX11 && pixels < pixelsOfWaylandDesktop()) SDL_SetHint(SDL_HINT_VIDEODRIVER, "wayland,x11");
}

/// Returns the size of the main display without task bars, or zero when it is unknown.
WindowSize desktopSize() {
    SDL_Rect area{};
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) == 0) {
        SDL_GetDisplayUsableBounds(0, &area);
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
    }
    return {area.w, area.h};
}

/// What a window keeps until the next start.
struct WindowMemory {
    WindowSize size;  // without full screen
    bool isFullScreen = false;

    static std::optional<WindowMemory> read(const std::filesystem::path& file, WindowSize desktop) {
        std::string text;
        WindowMemory last;
        int isFullScreen = 0;
        if (file.empty() || !readFile(file, text) ||
            std::sscanf(text.c_str(), "%5d %5d %1d", &last.size.width, &last.size.height, &isFullScreen) != 3)
            return {};
        last.isFullScreen = isFullScreen;
        if (desktop.width > 0)  // it may be a smaller one by now
            last.size = {std::min(last.size.width, desktop.width), std::min(last.size.height, desktop.height)};
        return last;
    }
    void write(const std::filesystem::path& file) const {
        if (!file.empty())
            writeFile(file,
                      std::to_string(size.width) + " " + std::to_string(size.height) + (isFullScreen ? " 1" : " 0"));
    }
};

}  // namespace

WindowSize initialWindowSize(WindowSize desktop) {
    constexpr float ShareOfDesktop = .85f;
    const float scale =
        ShareOfDesktop * std::min(float(desktop.width) / DesignedView.x, float(desktop.height) / DesignedView.y);
    return {std::max(MinimumWindowSize.width, int(std::lround(DesignedView.x * scale))),
            std::max(MinimumWindowSize.height, int(std::lround(DesignedView.y * scale)))};
}

void nameProgram(const std::string& name) { SDL_SetHint(SDL_HINT_APP_NAME, name.c_str()); }

void runInWindow(const WindowOptions& options) {
    SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");  // else a long composition arrives in pieces
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");    // until Screen::keepOn
    chooseDisplayDriver();
    const WindowSize desktop = desktopSize();
    WindowMemory memory =
        WindowMemory::read(options.memory, desktop).value_or(WindowMemory{initialWindowSize(desktop)});
    const WindowSize size = options.size.value_or(memory.size);
    Screen screen(Screen::Kind::Window, options.title, std::max(size.width, MinimumWindowSize.width),
                  std::max(size.height, MinimumWindowSize.height), pictures().builtIn(), fonts());
    screen.setMinimumSize(MinimumWindowSize.width, MinimumWindowSize.height);
    screen.setIcon(pictures().get(options.icon));
    if (memory.isFullScreen && !options.size) screen.toggleFullScreen();
    resizeView(screen.view());
    SDL_StopTextInput();                           // SDL starts it with some displays
    SDL_EventState(SDL_POLLSENTINEL, SDL_IGNORE);  // or the event that ends a wait would miss the next frame
    Loop loop(screen);
    state<OpenWindow>().screen = &screen;
    FramePace pace;
    bool wasMinimised = false;
    Uint64 last = SDL_GetPerformanceCounter();
    Clock& clock = game().clock;
    const double boot = secondsSinceBoot() - clock.uptime;
    while (!game().quitting()) {
        pace.wait();
        for (SDL_Event event; SDL_PollEvent(&event);) loop.handle(event);
        const bool isMinimised = screen.minimised();
        if (wasMinimised != isMinimised) muteDevice(wasMinimised = isMinimised);
        // The computer may lock and sleep unless the player is looking at the game.
        screen.keepOn(hasFocus() && !isMinimised);
        Uint64 now = SDL_GetPerformanceCounter();
        double passed = double(now - last) / double(SDL_GetPerformanceFrequency());
        last = now;
        const double frame = std::min(passed, LongestFrame);
        // Game::step adds `frame` to both clocks, which brings them to the present.
        clock.utc = Date::now() - Span::seconds(frame);
        clock.uptime = secondsSinceBoot() - boot - frame;
        game().step(frame);
        loop.followTextField();
        if (isMinimised) continue;
        memory.isFullScreen = screen.isFullScreen();
        if (const Vec2 area = screen.windowSize(); !memory.isFullScreen) memory.size = {int(area.x), int(area.y)};
        const Camera* camera = mainCamera();
        screen.draw(camera ? camera->background : Camera().background, drawView);
    }
    state<OpenWindow>().screen = nullptr;
    if (!options.size) memory.write(options.memory);
    world().each([](Component& component) { component.onQuit(); });
}

void bringWindowToFront(const std::string& activationToken) {
    if (Screen* screen = state<OpenWindow>().screen) screen->bringToFront(activationToken);
}

void showErrorBox(const std::string& title, const std::string& message) {
    if (!std::getenv("DISPLAY") && !std::getenv("WAYLAND_DISPLAY")) return;
    SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, title.c_str(), message.c_str(), nullptr);
}

void openPage(const std::string& address) {
    if (SDL_OpenURL(address.c_str()) != 0) reportError("page " + address, SDL_GetError());
}

}  // namespace engine
