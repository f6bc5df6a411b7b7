/*
 * Sends notifications as blocking D-Bus calls and receives the service's signals through one
 * handler. show() stores the number that the service returns together with the caller's id, and
 * handle() looks up that number to tell its own notifications from those of other programs.
 * Signals are dispatched while process() runs, so a caller alternates between process() and
 * wait(). Without a bus, show() and process() return false and wait() just sleeps.
 */
#include "engine/platform/desktop_notifications.h"

#include <poll.h>
#include <systemd/sd-bus.h>

#include <algorithm>
#include <csignal>
#include <ctime>
#include <utility>

namespace engine {
namespace {

constexpr const char *Service = "org.freedesktop.Notifications", *Path = "/org/freedesktop/Notifications";
constexpr const char* ClickAction = "default";  // the service's name for a click on the notification itself
constexpr uint64_t NotificationMicroseconds = 1'000'000;

using Message = std::unique_ptr<sd_bus_message, sd_bus_message* (*)(sd_bus_message*)>;

Message newCall(sd_bus* bus, const char* method) {
    sd_bus_message* message = nullptr;
    if (bus) sd_bus_message_new_method_call(bus, &message, Service, Path, Service, method);
    return {message, sd_bus_message_unref};
}

/// Returns the reply, or null.
Message call(sd_bus* bus, const Message& message) {
    sd_bus_message* reply = nullptr;
    sd_bus_call(bus, message.get(), NotificationMicroseconds, nullptr, &reply);
    return {reply, sd_bus_message_unref};
}

}  // namespace

DesktopNotifications::DesktopNotifications(std::string application)
    : application_(std::move(application)), bus_(nullptr, sd_bus_flush_close_unref) {
    sd_bus* bus = nullptr;
    if (sd_bus_open_user(&bus) < 0) return;
    bus_.reset(bus);
    // It captures nothing, so that it converts to a C callback. The object arrives as `self` and
    // must keep its address.
    const auto handler = [](sd_bus_message* message, void* self, sd_bus_error*) {
        return static_cast<DesktopNotifications*>(self)->handle(message);
    };
    for (const char* signal : {"ActivationToken", "ActionInvoked", "NotificationClosed"})
        sd_bus_match_signal_async(bus, nullptr, Service, Path, Service, signal, handler, nullptr, this);
}

DesktopNotifications::~DesktopNotifications() = default;

bool DesktopNotifications::show(const DesktopNotification& notification) {
    const auto same = std::ranges::find(shown_, notification.id, &std::pair<const uint32_t, std::string>::second);
    const uint32_t replaced = notification.id.empty() || same == shown_.end() ? 0 : same->first;
    const Message message = newCall(bus_.get(), "Notify");
    // The 2 and the 3 count the strings of the action array and the entries of the hint dictionary
    // that follow them. The final -1 leaves the expiry to the service.
    if (!message ||
        sd_bus_message_append(message.get(), "susssasa{sv}i", application_.c_str(), replaced, notification.icon.c_str(),
                              notification.title.c_str(), notification.text.c_str(), 2, ClickAction, "", 3,
                              "image-path", "s", notification.picture.c_str(), "desktop-entry", "s",
                              application_.c_str(), "urgency", "y", int(notification.urgency), -1) < 0)
        return false;
    const Message reply = call(bus_.get(), message);
    uint32_t number = 0;
    if (!reply || sd_bus_message_read(reply.get(), "u", &number) <= 0) return false;
    // The service may answer with another number than the replaced one, whose entry would
    // otherwise stay.
    shown_.erase(replaced);
    shown_[number] = notification.id;
    return true;
}

void DesktopNotifications::closeAll() {
    // The map is emptied first, so a NotificationClosed signal for one of these finds no entry in
    // handle().
    for (const auto& [number, id] : std::exchange(shown_, {})) {
        const Message message = newCall(bus_.get(), "CloseNotification");
        if (message && sd_bus_message_append(message.get(), "u", number) >= 0) call(bus_.get(), message);
    }
}

int DesktopNotifications::handle(sd_bus_message* message) {
    uint32_t number = 0;
    if (sd_bus_message_read(message, "u", &number) <= 0) return 0;
    const auto found = shown_.find(number);
    if (found == shown_.end()) return 0;  // another program's
    if (const char* token = nullptr; sd_bus_message_is_signal(message, Service, "ActivationToken")) {
        if (sd_bus_message_read(message, "s", &token) > 0) activationToken_ = token;
        return 0;
    }
    // The id is copied because erasing the entry destroys it. The token is taken out, so that it
    // can't be reported with a later click.
    const std::string id = found->second, token = std::exchange(activationToken_, {});
    shown_.erase(found);
    if (clicked && sd_bus_message_is_signal(message, Service, "ActionInvoked")) clicked(id, token);
    return 0;
}

bool DesktopNotifications::process() {
    int result = bus_ ? 1 : -1;
    while (result > 0) result = sd_bus_process(bus_.get(), nullptr);
    return result == 0;
}

void DesktopNotifications::wait(double seconds) {
    uint64_t timeout = 0;  // the time of the next work in microseconds; 0: messages arrived during a call
    if (bus_ && sd_bus_get_timeout(bus_.get(), &timeout) > 0 && timeout == 0) return;
    // The system ignores a negative descriptor, so without a bus this only sleeps.
    pollfd line{bus_ ? sd_bus_get_fd(bus_.get()) : -1, POLLIN, 0};
    // 1.5 seconds become 1 s and 500,000,000 ns.
    const timespec time{time_t(seconds), long((seconds - double(time_t(seconds))) * 1e9)};
    sigset_t none;
    sigemptyset(&none);
    // The empty mask applies only during the wait, so a blocked signal that arrived earlier
    // interrupts it at once instead of going unnoticed.
    ppoll(&line, 1, &time, &none);
}

}  // namespace engine
