// What the player tapped outside the game to start it or to return to it: a notification or a launcher shortcut.
#pragma once
#include <string>
#include <utility>

#include "core/vantorel.h"
#include "engine/base/holds.h"
#include "engine/base/signal.h"
#include "engine/scene/setting.h"

namespace vantorel {

inline const Setting<int> StartShortcut("launch.shortcut", 0, "The launcher shortcut (1 to 3) that starts the game.");
inline const Setting<std::string> StartNotification("launch.notification", "",
                                                    "The kind of the notification that starts the game.");

/// state<LaunchIntent>()
class LaunchIntent {
public:
    // Each returns what was tapped, once.
    int takeShortcut() { return std::exchange(shortcut_, 0); }
    std::string takeNotification() { return std::exchange(notification_, {}); }

    /// The player tapped it while the game was running.
    void receive(int shortcut, const std::string& notification) {
        shortcut_ = shortcut;
        notification_ = notification;
        received.raise();
    }
    Signal<> received;
    /// While it is held, the player is in the middle of a game on the map, and a shortcut is dropped.
    Holds isPlaying;

private:
    int shortcut_ = StartShortcut.get();
    std::string notification_ = StartNotification.get();
};

}  // namespace vantorel
