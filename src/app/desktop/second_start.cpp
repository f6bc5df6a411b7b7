#include "app/desktop/second_start.h"

#include <unistd.h>

#include <stdexcept>

#include "core/services/launch_intent.h"
#include "engine/loop/window.h"
#include "engine/platform/storage.h"
#include "engine/scene/game.h"

namespace vantorel {

DEFINE_COMPONENT(SecondStartWatcher)

namespace {

constexpr double SecondsBetweenChecks = .1;
constexpr int MostAttempts = 100;  // for ten seconds; a scene may be loading

/// Exists until the running game has taken the command.
std::filesystem::path commandFile(const std::filesystem::path& folder) { return folder / "command"; }

}  // namespace

bool lockOrHandOver(std::optional<InstanceLock>& lock, const std::filesystem::path& folder,
                    const StartCommand& command) {
    const std::filesystem::path file = commandFile(folder);
    lock.emplace(folder);
    for (int attempt = 0; lock->heldByAnother(); attempt++) {
        if (attempt > 0 && !std::filesystem::exists(file)) return false;
        if (command.empty() || attempt == MostAttempts || (attempt == 0 && !writeFile(file, toJson(command), true))) {
            std::filesystem::remove(file);
            throw std::runtime_error("The game is already running. Switch to its window, or close it first.");
        }
        usleep(useconds_t(SecondsBetweenChecks * 1e6));
        lock.emplace(folder);  // the other game may have ended
    }
    std::filesystem::remove(file);
    return true;
}

void SecondStartWatcher::onUpdate(float) {
    const double now = gameClock().realTime;
    if (now - lastCheck_ < SecondsBetweenChecks) return;
    lastCheck_ = now;
    const std::filesystem::path file = commandFile(game().options.data);
    std::string text;
    if (!std::filesystem::exists(file) || !readFile(file, text)) return;
    std::filesystem::remove(file);
    const auto command = fromJson<StartCommand>(text);
    bringWindowToFront();
    state<LaunchIntent>().receive(command.shortcut, command.notification);
}

}  // namespace vantorel
