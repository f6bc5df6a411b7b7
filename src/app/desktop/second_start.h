// A second start of the game brings the running game's window to the front, and hands it the command, such as a
// launcher shortcut.
#pragma once
#include <filesystem>
#include <optional>
#include <string>

#include "core/vantorel.h"
#include "engine/data/describe.h"
#include "engine/platform/instance_lock.h"
#include "engine/scene/component.h"

namespace vantorel {

struct StartCommand {
    int shortcut = 0;
    std::string notification;
    std::string activationToken;  // from a Wayland desktop; lets the running game's window come to the front
    RECORD(StartCommand, shortcut, notification, activationToken)

    bool empty() const { return shortcut == 0 && notification.empty(); }
};

/// Locks the save's folder for this process. Returns false when another one runs on it and has taken the command, which
/// may be empty. Throws when that one doesn't react.
bool lockOrHandOver(std::optional<InstanceLock>&, const std::filesystem::path& folder, const StartCommand&);

/// Receives the commands in the running game, and brings its window to the front.
class SecondStartWatcher : public Component {
    COMPONENT(SecondStartWatcher)

    void onUpdate(float) override;

private:
    double lastCheck_ = 0;
};

}  // namespace vantorel
