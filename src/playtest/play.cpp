/*
 * Plays a script in a save folder of its own and continues it in a new process whenever the script
 * restarts or kills the game. The first process makes the folder and copies the script into it.
 * Each later one gets the folder, player, date, line and settings through the command line, so the
 * options are both the user's interface and the way in which state passes from process to process.
 * Changes to the save that the script has asked for are made between the two processes. The last
 * process deletes the folder if it is a temporary one.
 */
#include "playtest/play.h"

#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <iostream>
#include <iterator>
#include <numeric>
#include <stdexcept>

#include "app/app.h"
#include "connection/cloud.h"
#include "connection/server_back_end.h"
#include "core/platform.h"
#include "core/service.h"
#include "engine/draw/screen.h"
#include "engine/platform/storage.h"
#include "engine/scene/game.h"
#include "engine/scene/setting.h"
#include "engine/script/script.h"
#include "engine/view/canvas.h"
#include "playtest/gallery/first_openings.h"
#include "playtest/gallery/gallery_recorder.h"
#include "playtest/ledger.h"
#include "playtest/payment_check.h"
#include "playtest/script_commands.h"
#include "playtest/scripted_browser.h"

using namespace engine;
namespace fs = std::filesystem;

namespace {

// prepareFolder() builds the name with this and isTemporary() recognizes it by this, so both must
// go on using the same constant.
constexpr std::string_view FolderPrefix = "vantorel-play-";

/// Only a folder that prepareFolder() has made may be deleted. --folder can name any other.
bool isTemporary(const fs::path& folder) { return folder.filename().string().starts_with(FolderPrefix); }

// Later processes read the copy, because standard input can be read only once and the file could
// change between two restarts.
void prepareFolder(PlayArguments& play) {
    std::string text;
    if (play.script == "-")
        text.assign(std::istreambuf_iterator<char>(std::cin), {});
    else if (!readFile(play.script, text))
        throw std::runtime_error("can't read the script " + play.script);
    // mkdtemp() replaces the six X in place, so afterwards the field holds the name of the real
    // folder.
    play.folder = (fs::temp_directory_path() / (std::string(FolderPrefix) + "XXXXXX")).string();
    if (!mkdtemp(play.folder.data()))
        throw std::runtime_error("can't create a folder for the save in " + fs::temp_directory_path().string());
    if (!writeFile(fs::path(play.folder) / "script", text))
        throw std::runtime_error("can't copy the script to " + play.folder);
}

// Doesn't return when it succeeds: execv() replaces the running program, without running any
// destructors. A field that the next process needs must be passed here and have its option in
// PlayArguments::options().
void continueInNewProcess(const PlayArguments& play) {
    const std::string size = std::to_string(play.width) + "x" + std::to_string(play.height);
    std::vector<std::string> arguments = {"vantorel",
                                          "--play=" + play.script,
                                          "--size=" + size,
                                          "--folder=" + play.folder,
                                          "--date=" + play.date,
                                          "--player=" + play.player,
                                          "--line=" + std::to_string(play.line)};
    if (!play.server.empty()) arguments.push_back("--server=" + play.server);
    for (const std::string& setting : play.settings) arguments.push_back("--set=" + setting);
    // These pointers lead into the strings of `arguments`, which must not change from here on.
    std::vector<char*> argv(arguments.size() + 1);  // ends with null
    std::ranges::transform(arguments, argv.begin(), [](std::string& argument) { return argument.data(); });
    // Text that is still in the buffer would be lost with the old program.
    std::fflush(stdout);
    execv("/proc/self/exe", argv.data());
    throw std::runtime_error("can't start a new process");
}

// A name gives the same seed in each process. "ab" gives 97 * 131 + 98 = 12805; a long name wraps
// around, which is well defined for unsigned numbers.
uint64_t seedOf(const std::string& player) {
    return std::accumulate(player.begin(), player.end(), uint64_t(0),
                           [](uint64_t seed, unsigned char letter) { return seed * 131 + letter; });
}

/// tools/gallery asks for a recorder through the environment, which also reaches the processes after a restart.
std::unique_ptr<vantorel::GalleryRecorder> galleryRecorder(const PlayArguments& play) {
    const char *folder = std::getenv("VANTOREL_GALLERY"), *language = std::getenv("VANTOREL_GALLERY_LANGUAGE");
    if (!folder) return nullptr;
    return std::make_unique<vantorel::GalleryRecorder>(
        vantorel::GalleryOptions{folder, language ? language : "", play.script, play.width, play.height});
}

/// tools/measure_speed asks for this in the same way.
std::unique_ptr<vantorel::FirstOpenings> firstOpenings(const PlayArguments& play) {
    const char* report = std::getenv("VANTOREL_FIRST_OPENINGS");
    if (!report) return nullptr;
    return std::make_unique<vantorel::FirstOpenings>(report, play.script, play.width, play.height);
}

}  // namespace

// The handlers keep references to this object's fields, so it must stay alive and in place while
// the options are in use. A handler returns false to refuse its value.
std::vector<Option> PlayArguments::options() {
    const auto store = [](std::string& field) {
        return [&field](const std::string& value) { return field = value, true; };
    };
    const auto setSize = [this](const std::string& value) {
        char rest = 0;
        // The last %c catches trailing text: "800x600" fills two fields and passes, "800x600px"
        // fills three and is refused. Five digits at most can't overflow an int.
        hasSize = std::sscanf(value.c_str(), "%5dx%5d%c", &width, &height, &rest) == 2 && width > 0 && height > 0;
        return hasSize;
    };
    const auto addSetting = [this](const std::string& assignment) {
        try {
            checkSetting(assignment);
        } catch (const SettingError& error) {
            // An exception carries the reason to the user, which a plain false couldn't.
            throw UsageError(error.what());
        }
        settings.push_back(assignment);
        return true;
    };
    const auto setServer = [this](const std::string& value) {
        server = value;
        return value == vantorel::NoServer || vantorel::ServerAddress::parse(value);
    };
    return {
        {"--size", "WIDTHxHEIGHT", "Sets the size of the window in pixels.", setSize},
        {"--play", "FILE", "Plays a script off screen with an empty save; - reads standard input.", store(script)},
        {"--server", "wss://HOST:PORT|none", "Plays on this server, or on none. The game remembers it.", setServer},
        {"--set", "NAME=VALUE", "Overrides a developer setting; may be repeated.", addSetting},
        // A script's `restart` passes these to the next process.
        {"--folder", "FOLDER", "", store(folder)},
        {"--player", "NAME", "", store(player)},
        {"--date", "DATE", "", store(date)},
        {"--line", "NUMBER", "", [this](const std::string& value) { return (line = std::atoi(value.c_str())) > 0; }},
    };
}

int playScript(PlayArguments play) {
    std::setvbuf(stdout, nullptr, _IOLBF, 0);  // a test may wait for a line
    // A process that continues a script has got --folder, so it neither makes a folder nor copies
    // the script again.
    if (play.folder.empty()) prepareFolder(play);
    std::string text;
    if (!readFile(fs::path(play.folder) / "script", text))
        throw std::runtime_error("can't read the copy of the script in " + play.folder);

    GameOptions options = gameOptions();
    options.data = fs::path(play.folder) / "players" / play.player;
    // The default player keeps the seed of gameOptions(); any other gets one from the name, so
    // that two players differ but each can be repeated.
    if (play.player != PlayArguments().player) options.seed = seedOf(play.player);
    options.date = Date::parse(play.date).value_or(Date::of(2026, 12, 26, 10));
    // Both are declared outside the block because they are needed after the game is gone.
    Script::End end;
    vantorel::SaveDamage damage;
    // The save has to be changed before the next process reads it. The lambda sees `play` as it is
    // at the time of the call, so its fields must be up to date by then.
    const auto restart = [&] {
        damage.applyTo(options.data);
        continueInNewProcess(play);
    };
    {
        Game game(options);
        vantorel::platform().testerFolders = {fs::path(play.folder) / "tester"};  // the command `tester` makes it
        applySettings(play.settings);
        if (const auto server = vantorel::ServerAddress::parse(play.server)) {
            auto backEnd = std::make_unique<vantorel::ServerBackEnd>(*server);
            backEnd->slowsFrames = true;
            vantorel::provide<vantorel::CloudBackEnd>(std::move(backEnd));
        }
        // The folder lies above those of the single players, so it stays the same when `player`
        // switches.
        vantorel::service<vantorel::CloudBackEnd>().storeFolder = play.folder;  // all players share one store
        vantorel::provide<vantorel::OutsidePages>(std::make_unique<vantorel::ScriptedBrowser>());
        Script script(play.script == "-" ? "script" : play.script, text, play.width, play.height);
        script.applyLeadingSettings(play.line);
        if (vantorel::Ledger::isKept()) state<vantorel::Ledger>();
        state<vantorel::PaymentCheck>();
        const auto gallery = galleryRecorder(play);
        // The variable is asked directly because the recorder of first openings is made only in
        // the next line.
        script.skipsScreenshots = gallery || std::getenv("VANTOREL_FIRST_OPENINGS");
        const auto openings = firstOpenings(play);
        resizeView(Screen::viewOf({float(play.width), float(play.height)}));
        startGame();
        if (openings) openings->start();
        vantorel::addPlaytestCommands();
        game.step(0);  // the first scene switches on the services that all scenes use
        end = script.run(play.line);
        // From here on `play` describes where the next process goes on. This must come before the
        // check for a kill, which already passes it on.
        play.line = script.line();
        // Includes what the script has overridden itself, not just what came with --set.
        play.settings = overriddenSettings();
        // The next process starts its clock at this time instead of at the first date again.
        play.date = game.clock.utc.text("yyyy-MM-ddTHH:mm:ss");
        play.player = state<vantorel::NextPlayer>().name.value_or(play.player);
        damage = state<vantorel::SaveDamage>();
        if (end == Script::End::Kill) restart();  // skips onQuit and all destructors
        world().each([](Component& component) { component.onQuit(); });
    }
    // By now the game has quit and been destroyed, so nothing of it can write over the changes
    // that restart() makes to the save.
    if (end == Script::End::Restart) restart();
    // Reached only when no process follows, whether the script has passed or failed.
    if (isTemporary(play.folder)) fs::remove_all(play.folder);
    return end == Script::End::Done ? 0 : 1;
}
