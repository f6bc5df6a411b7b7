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
constexpr int MostAttempts = 100;        // for ten seconds; a scene may be loading
constexpr int AttemptsWhileEnding = 30;  // a game that the player has just closed still writes its save

/// Exists until the running game has taken the command.
std::filesystem::path commandFile(const std::filesystem::path& folder) { return folder / "command"; }

bool isPresent(const std::filesystem::path& file) {
    std::error_code error;
    return std::filesystem::exists(file, error);
}

/// Doesn't throw, because the game also runs on a disk that refuses changes.
bool removeIfPresent(const std::filesystem::path& file) {
    std::error_code error;
    return std::filesystem::remove(file, error);
}

}  // namespace

bool lockOrHandOver(std::optional<InstanceLock>& lock, const std::filesystem::path& folder,
                    const StartCommand& command) {
    const std::filesystem::path file = commandFile(folder);
    lock.emplace(folder);
    bool isWritten = false;
    for (int attempt = 0; lock->heldByAnother(); attempt++) {
        if (attempt == 0)
            isWritten = writeFile(file, toJson(command), true);
        else if (isWritten && !isPresent(file))
            return false;
        if (attempt == (isWritten ? MostAttempts : AttemptsWhileEnding)) {
            removeIfPresent(file);
            throw std::runtime_error("The game is already running. Switch to its window, or close it first.");
        }
        usleep(useconds_t(SecondsBetweenChecks * 1e6));
        lock.emplace(folder);  // the other game may have ended
    }
    removeIfPresent(file);
    return true;
}

void SecondStartWatcher::onUpdate(float) {
    const double now = gameClock().realTime;
    if (now - lastCheck_ < SecondsBetweenChecks) return;
    lastCheck_ = now;
    const std::filesystem::path file = commandFile(game().options.data);
    std::string text;
    if (!isPresent(file) || !readFile(file, text) || !removeIfPresent(file)) return;
    const auto command = fromJson<StartCommand>(text);
    bringWindowToFront(command.activationToken);
    if (!command.empty()) state<LaunchIntent>().receive(command.shortcut, command.notification);
}

}  // namespace vantorel
