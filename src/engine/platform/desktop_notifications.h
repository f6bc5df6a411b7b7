// Shows notifications through the desktop's notification service, which is reached over D-Bus.
#pragma once
#include <cstdint>
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <string>

struct sd_bus;
struct sd_bus_message;

namespace engine {

struct DesktopNotification {
    std::string id;  // replaces the notification with the same id; an empty one replaces none
    std::string title, text;
    std::filesystem::path icon, picture;
    enum Urgency : uint8_t { Low, Normal, Critical } urgency = Normal;
};

class DesktopNotifications {
public:
    /// Works without a session bus, too: then every notification fails.
    explicit DesktopNotifications(std::string application);
    ~DesktopNotifications();
    DesktopNotifications(const DesktopNotifications&) = delete;

    /// Returns false when there is no service, or when it doesn't answer within a second.
    bool show(const DesktopNotification&);
    void closeAll();  // those that this object has shown
    bool anyShown() const { return !shown_.empty(); }

    /// Calls `clicked` for the notifications that were clicked since the last call. Returns false once the connection
    /// is lost.
    bool process();
    /// Waits until something has happened, at most this long. SIGTERM ends the wait, if the caller has blocked it.
    void wait(double seconds);

    /// The token lets a program's window come to the front on Wayland. It is empty when the service sends none.
    std::function<void(const std::string& id, const std::string& activationToken)> clicked;

private:
    int handle(sd_bus_message*);

    std::string application_;
    std::unique_ptr<sd_bus, sd_bus* (*)(sd_bus*)> bus_;
    std::string activationToken_;            // for the click that is reported next
    std::map<uint32_t, std::string> shown_;  // the service's number of each open notification, and its id
};

}  // namespace engine
