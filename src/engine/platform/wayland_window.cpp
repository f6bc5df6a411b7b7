/*
 * Talks to a Wayland desktop directly, beside SDL. Counting the screens' pixels uses a short
 * connection of its own, while a WaylandWindow shares SDL's connection and surface and receives
 * its answers in a separate event queue. Its Desktop looks for two optional extensions when it is
 * built, and the requests to come to the front or to keep the screen on do nothing where they are
 * missing. Hiding is detected from one frame callback and the time it was asked for: a callback
 * that stays unanswered too long means that nobody sees the window.
 */
#include "engine/platform/wayland_window.h"

#include <SDL.h>
#include <SDL_syswm.h>
#include <wayland-client.h>

#include <cstdlib>
#include <functional>
#include <string_view>
#include <utility>

namespace engine {

namespace {

using namespace std::chrono_literals;

constexpr auto LongestFrame = 1500ms;  // the desktop shows a visible window's frame much earlier

// Two extensions of the protocol, with the requests that are used here. A request's place in the list is its number.
const wl_interface* anyTypes[2]{};
// In a signature, "n" is the id of a new object, "o" an object and "s" a string. The arguments of
// wl_proxy_marshal_flags must follow it, with a null in the place of "n".
const wl_message InhibitorRequests[] = {{"destroy", "", anyTypes}};
const wl_interface Inhibitor{"zwp_idle_inhibitor_v1", 1, 1, InhibitorRequests, 0, nullptr};
const wl_message InhibitRequests[] = {{"destroy", "", anyTypes}, {"create_inhibitor", "no", anyTypes}};
const wl_interface Inhibit{"zwp_idle_inhibit_manager_v1", 1, 2, InhibitRequests, 0, nullptr};
const wl_message ActivationRequests[] = {
    {"destroy", "", anyTypes}, {"get_activation_token", "n", anyTypes}, {"activate", "so", anyTypes}};
const wl_interface Activation{"xdg_activation_v1", 1, 3, ActivationRequests, 0, nullptr};
constexpr uint32_t Destroy = 0, CreateInhibitor = 1, Activate = 2;

using Found = std::function<void(wl_registry*, uint32_t number, std::string_view interface)>;

/// Calls `found` for all that the desktop offers, as soon as the caller waits for its answers.
void listen(wl_registry* registry, Found& found) {
    // The library aborts on an event whose handler is null, so the removal of a global needs a
    // handler too, even an empty one.
    static constexpr wl_registry_listener Listener{
        [](void* listener, wl_registry* from, uint32_t number, const char* interface, uint32_t) {
            (*static_cast<Found*>(listener))(from, number, interface);
        },
        [](void*, wl_registry*, uint32_t) {}};
    // The registry keeps the address of `found`, which must therefore outlive every dispatch of
    // the registry's events.
    wl_registry_add_listener(registry, &Listener, &found);
}

}  // namespace

bool isOnWayland() {
    const char* driver = SDL_GetCurrentVideoDriver();
    // SDL returns null while its video part isn't initialised, and that counts as not Wayland.
    return driver && driver == std::string_view("wayland");
}

int64_t pixelsOfWaylandDesktop() {
    if (!std::getenv("WAYLAND_DISPLAY")) return 0;  // the library would complain on a desktop without Wayland
    const std::unique_ptr<wl_display, void (*)(wl_display*)> display(wl_display_connect(nullptr),
                                                                     wl_display_disconnect);
    if (!display) return 0;
    static constexpr wl_output_listener Listener{
        .geometry = [](void*, wl_output*, int, int, int, int, int, const char*, const char*, int) {},
        .mode =
            [](void* sum, wl_output*, uint32_t flags, int width, int height, int) {
                // A screen may list several modes, and the current one counts. Screens of
                // 1920x1080 and 2560x1440 add up to 2073600 + 3686400 = 5760000.
                if (flags & WL_OUTPUT_MODE_CURRENT) *static_cast<int64_t*>(sum) += int64_t(width) * height;
            },
        .done = nullptr,  // these came with later versions of the protocol
        .scale = nullptr,
        .name = nullptr,
        .description = nullptr};
    int64_t sum = 0;
    Found addScreen = [&sum](wl_registry* registry, uint32_t number, std::string_view interface) {
        if (interface != wl_output_interface.name) return;
        // Binding version 1 keeps the desktop from sending the later events, whose handlers are
        // null in the listener.
        void* screen = wl_registry_bind(registry, number, &wl_output_interface, 1);
        wl_output_add_listener(static_cast<wl_output*>(screen), &Listener, &sum);
    };
    listen(wl_display_get_registry(display.get()), addScreen);
    // addScreen runs during the first round trip and sends its bind requests there, so the modes
    // can't arrive before the second.
    wl_display_roundtrip(display.get());  // the list of screens
    wl_display_roundtrip(display.get());  // their sizes
    return sum;
}

// The members are initialised in the order of their declaration: inQueue needs `queue`, which in
// turn needs `display`.
struct WaylandWindow::Desktop {
    wl_display* display;  // SDL's, as is the surface
    wl_surface* surface;
    wl_event_queue* queue = wl_display_create_queue(display);
    wl_surface* queuedSurface = inQueue(surface);  // its answers arrive in our queue
    wl_proxy *activation = nullptr, *inhibit = nullptr, *inhibitor = nullptr;
    wl_callback* frame = nullptr;  // until the desktop has shown the last frame

    Desktop(wl_display* sdlDisplay, wl_surface* sdlSurface) : display(sdlDisplay), surface(sdlSurface) {
        wl_display* queued = inQueue(display);
        // The registry inherits the queue of the wrapper it was made from, so the wrapper can go
        // at once. The round trip below then dispatches our events and leaves SDL's handlers
        // alone.
        wl_registry* registry = wl_display_get_registry(queued);
        wl_proxy_wrapper_destroy(queued);
        Found bind = [this](wl_registry* from, uint32_t number, std::string_view interface) {
            const auto take = [&](const wl_interface& wanted, wl_proxy*& proxy) {
                if (interface == wanted.name)
                    proxy = static_cast<wl_proxy*>(wl_registry_bind(from, number, &wanted, 1));
            };
            // A proxy stays null when the desktop doesn't offer its extension, and the methods of
            // WaylandWindow test for that.
            take(Activation, activation);
            take(Inhibit, inhibit);
        };
        listen(registry, bind);
        wl_display_roundtrip_queue(display, queue);
        // The registry points to the local `bind`, so it must be gone before the constructor
        // returns.
        wl_registry_destroy(registry);
    }
    ~Desktop() {
        // All that belongs to the queue has to be destroyed before the queue itself.
        if (frame) wl_callback_destroy(frame);
        for (wl_proxy* proxy : {inhibitor, inhibit, activation})
            if (proxy) destroy(proxy);
        wl_proxy_wrapper_destroy(queuedSurface);
        wl_event_queue_destroy(queue);
    }
    Desktop(const Desktop&) = delete;

    template <class T>
    T* inQueue(T* proxy) const {
        // A wrapper changes the queue for objects created through it, while SDL's own proxy keeps
        // its queue.
        void* wrapper = wl_proxy_create_wrapper(proxy);
        wl_proxy_set_queue(static_cast<wl_proxy*>(wrapper), queue);
        return static_cast<T*>(wrapper);
    }
    static void destroy(wl_proxy* proxy) {
        // Destroy is request 0 in all three interfaces, so one function serves them. The flag also
        // frees the proxy on our side.
        wl_proxy_marshal_flags(proxy, Destroy, nullptr, 1, WL_MARSHAL_FLAG_DESTROY);
    }
};

WaylandWindow::WaylandWindow(std::unique_ptr<Desktop> desktop) : desktop_(std::move(desktop)) {}

WaylandWindow::~WaylandWindow() = default;

std::unique_ptr<WaylandWindow> WaylandWindow::of(SDL_Window* window) {
    SDL_SysWMinfo info;
    // SDL compares this version with its own before it fills the struct, so it must be set first.
    SDL_VERSION(&info.version)
    if (!SDL_GetWindowWMInfo(window, &info) || info.subsystem != SDL_SYSWM_WAYLAND) return nullptr;
    return std::unique_ptr<WaylandWindow>(
        new WaylandWindow(std::make_unique<Desktop>(info.info.wl.display, info.info.wl.surface)));
}

void WaylandWindow::bringToFront(const std::string& token) {
    if (!desktop_->activation) return;
    wl_proxy_marshal_flags(desktop_->activation, Activate, nullptr, 1, 0, token.c_str(), desktop_->surface);
    // Requests wait in a buffer. Without the flush, this one would stay there until something else
    // flushes the connection.
    wl_display_flush(desktop_->display);
}

bool WaylandWindow::keepScreenOn(bool on) {
    // At most one inhibitor exists at a time, so repeated calls with the same value send nothing.
    wl_proxy*& inhibitor = desktop_->inhibitor;
    if (on && !inhibitor && desktop_->inhibit)
        inhibitor =
            wl_proxy_marshal_flags(desktop_->inhibit, CreateInhibitor, &Inhibitor, 1, 0, nullptr, desktop_->surface);
    else if (!on && inhibitor)
        Desktop::destroy(std::exchange(inhibitor, nullptr));
    return desktop_->inhibit;
}

void WaylandWindow::expectFrame() {
    // While a callback is pending, asked_ keeps the time of the oldest unanswered request.
    // Renewing it with each frame would make a hidden window look visible.
    if (desktop_->frame) return;
    static constexpr wl_callback_listener Listener{[](void* frame, wl_callback* callback, uint32_t) {
        wl_callback_destroy(callback);
        *static_cast<wl_callback**>(frame) = nullptr;
    }};
    // The request takes effect with the surface's next commit, hence the call right before a frame
    // is shown.
    desktop_->frame = wl_surface_frame(desktop_->queuedSurface);
    wl_callback_add_listener(desktop_->frame, &Listener, &desktop_->frame);
    asked_ = Time::clock::now();
}

bool WaylandWindow::isHidden() const {
    // This runs the answers that were already read from the connection, for example while SDL
    // polled its events. It doesn't read or wait itself. A frame asked for at 10.0 s and still
    // unanswered at 11.6 s makes the window hidden.
    wl_display_dispatch_queue_pending(desktop_->display, desktop_->queue);
    return desktop_->frame && Time::clock::now() - asked_ > LongestFrame;
}

// True when the last frame was answered but is older than LongestFrame, so that its answer says
// nothing about the present. It dispatches nothing and sees only the answers that isHidden has
// handled.
bool WaylandWindow::needsFrame() const { return !desktop_->frame && Time::clock::now() - asked_ > LongestFrame; }

}  // namespace engine
