// Starts the game in a window, or off screen under a script. `vantorel --help` lists the options.
#include <fcntl.h>
#include <unistd.h>

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <optional>

#include "ads_analytics/ads/start_ads.h"
#include "app/app.h"
#include "app/desktop/desktop_services.h"
#include "app/desktop/reminder_process.h"
#include "app/desktop/second_start.h"
#include "app/desktop/start_program.h"
#include "connection/server_back_end.h"
#include "core/online/internet.h"
#include "core/platform.h"
#include "core/services/launch_intent.h"
#include "engine/loop/window.h"
#include "engine/platform/command_line.h"
#include "engine/platform/crash_trace.h"
#include "engine/platform/instance_lock.h"
#include "engine/platform/storage.h"
#include "engine/scene/game.h"
#include "engine/scene/setting.h"
#include "playtest/play.h"
#include "ui/notifications/local_notification_manager.h"
#include "ui/outside_pages.h"
#include "ui/tutorial/tutorial_manager.h"

using namespace engine;

namespace {

struct Browser : vantorel::OutsidePages {
    void open(const std::string& address) override { openPage(address); }
};

/// Without this, the save or the connection to the display could get the number of a closed stream, and the log would
/// be written into it.
void openMissingStreams() {
    // open() takes the lowest free number, so going up from 0 fills the gaps in order: with 0 and
    // 2 closed, the first call gets 0 and the second gets 2.
    for (const int stream : {STDIN_FILENO, STDOUT_FILENO, STDERR_FILENO})
        if (fcntl(stream, F_GETFD) < 0) open("/dev/null", O_RDWR | O_NOCTTY);  // gets the lowest free number
}

/// Lets the game go on when the reader of its log has ended. Programs that it starts don't inherit this.
void ignoreBrokenPipes() {
    // An empty handler, not SIG_IGN: exec resets handlers to the default, but would pass an
    // ignored signal on. With the handler in place, a write to a closed pipe fails with an error
    // instead of ending the game.
    std::signal(SIGPIPE, [](int) {});
}

/// GNOME 43 passes the token only under its older name, which SDL doesn't read.
std::string readActivationToken() {
    // The last argument keeps an existing value, so the newer name wins if both are set. The
    // variable stays in the environment, where SDL can find it later.
    if (const char* older = std::getenv("DESKTOP_STARTUP_ID")) setenv(vantorel::ActivationTokenVariable, older, false);
    const char* token = std::getenv(vantorel::ActivationTokenVariable);
    return token ? token : "";
}

// The order matters: the lock on the data folder comes before the game, then the settings, then
// the services that depend on them, and startGame once these are in place.
void playInWindow(const PlayArguments& play, const vantorel::StartCommand& command) {
    nameProgram("Vantorel");
    GameOptions options = gameOptions();
    options.data = Folders::ofUser("vantorel").data;
    // Declared before the game and so destroyed after it: the folder stays locked while the game
    // shuts down.
    std::optional<InstanceLock> lock;
    // On false this start ends before a Game is made, and main returns 0.
    if (!vantorel::lockOrHandOver(lock, options.data, command)) return;
    traceCrashes(options.data);
    // A named local, so that it lasts until the window has closed and the game is gone.
    const vantorel::RemindersInGame reminders(options.data);
    options.silent = false;
    options.date = Date::now();
    options.seed = uint64_t(options.date.ticks);
    Game game(options);
    // Has to come before the isOverridden checks below, so that they see the settings from the
    // command line.
    applySettings(play.settings);
    if (!command.empty()) {
        vantorel::StartShortcut.set(command.shortcut);
        vantorel::StartNotification.set(command.notification);
    }
    vantorel::platform() = vantorel::Platform::ofUser();
    // A server named on the command line is remembered for later starts. If that fails, it is
    // still used for this one.
    if (!play.server.empty() && !vantorel::rememberServer(options.data, vantorel::ServerAddress::parse(play.server)))
        log("The server could not be remembered.");
    // Without an address from either source, no ServerBackEnd is provided.
    if (const auto server = play.server.empty() ? vantorel::rememberedServer(options.data)
                                                : vantorel::ServerAddress::parse(play.server))
        vantorel::provide<vantorel::CloudBackEnd>(std::make_unique<vantorel::ServerBackEnd>(*server));
    vantorel::provide<vantorel::OutsidePages>(std::make_unique<Browser>());
    // These three are defaults for play in a window, and give way to a setting that has been
    // overridden.
    if (!vantorel::AdNetworkName.isOverridden()) vantorel::AdNetworkName.set("house");
    if (!vantorel::ShowTutorials.isOverridden()) vantorel::ShowTutorials.set(true);
    if (!vantorel::AskForNotifications.isOverridden()) vantorel::AskForNotifications.set(true);
    vantorel::provideDesktopServices();
    // Comes after the services, so that they are there when the game's code first asks for them.
    startGame();
    world().kept().add<vantorel::InternetStateChangeWatcher>();
    world().kept().add<vantorel::SecondStartWatcher>();
    WindowOptions window{.title = "Vantorel", .icon = "food_donut#pink", .size = {}, .memory = options.data / "window"};
    if (play.hasSize) window.size = {play.width, play.height};
    runInWindow(window);
}

}  // namespace

// Returns 2 for a usage error, 1 for any other exception, the script's own result after a scripted
// run, and otherwise 0. Only one mode runs, the first that matches: --help wins over
// --list-settings, then come --version, a script and --notify. Without any of these the game opens
// its window.
int main(int argc, char** argv) {
    // Comes first, before anything opens a file that could get the number of a closed stream.
    openMissingStreams();
    PlayArguments play;
    vantorel::StartCommand command;
    command.activationToken = readActivationToken();
    bool help = false, listSettings = false, version = false, notify = false;
    std::vector<Option> options = play.options();
    // The functions of these options write to the locals above by reference. atoi gives 0 for text
    // that doesn't start with a number, so "abc" yields false just as "0" and "-1" do.
    options.push_back({"--shortcut", "NUMBER", "Opens the offers (1), the next level (2) or a reward (3).",
                       [&](const std::string& value) { return (command.shortcut = std::atoi(value.c_str())) > 0; }});
    // The comma operator stores the value first, then yields whether there was one.
    options.push_back({"--notification", "KIND", "Starts the game as a tap on this reminder does.",
                       [&](const std::string& value) { return command.notification = value, !value.empty(); }});
    options.push_back({"--notify", "", "Shows the reminders without starting the game.",
                       [&](const std::string&) { return notify = true; }});
    options.push_back({"--list-settings", "", "Prints the developer settings.",
                       [&](const std::string&) { return listSettings = true; }});
    options.push_back({"--version", "", "Prints the version.", [&](const std::string&) { return version = true; }});
    options.push_back({"--help", "", "Prints this help.", [&](const std::string&) { return help = true; }});

    try {
        parseOptions(options, {argv + 1, argv + argc});
        if (help) {
            std::printf("Usage: vantorel [OPTION...]\nA cooking game.\n\n%s", describeOptions(options).c_str());
        } else if (listSettings) {
            std::printf("%s", describeSettings().c_str());
        } else if (version) {
            std::printf("Vantorel %s\n", vantorel::Platform().appVersion.c_str());
        } else if (!play.script.empty()) {
            return playScript(play);
        } else if (notify) {
            // The printing modes don't call this, so `vantorel --help` can still end quietly with
            // its reader.
            ignoreBrokenPipes();
            vantorel::showReminders(Folders::ofUser("vantorel").data, gameOptions().assets);
        } else {
            ignoreBrokenPipes();
            playInWindow(play, command);
        }
    } catch (const UsageError& error) {
        // Handlers are tried in order, so this one must stay ahead of the general one to keep its
        // own exit code and hint.
        std::fprintf(stderr, "vantorel: %s\nTry 'vantorel --help'.\n", error.what());
        return 2;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "Vantorel can't run: %s\n", error.what());
        // A scripted run gets its error on stderr alone, as a box would wait for somebody to close
        // it.
        if (play.script.empty()) showErrorBox("Vantorel", error.what());
        return 1;
    }
}
