/*
 * Hands each web page that the game opens to an outside program, started as a separate process,
 * and holds a script's frames to real time while a browser sign-in is waiting.
 */
#include "playtest/scripted_browser.h"

#include <spawn.h>
#include <unistd.h>

#include <algorithm>
#include <iterator>
#include <sstream>
#include <system_error>
#include <vector>

#include "accounts/sign_in/browser_sign_in.h"
#include "engine/scene/game.h"
#include "engine/scene/setting.h"
#include "engine/script/script.h"

namespace vantorel {

// While this is empty, opening a page starts no program.
const Setting<std::string> BrowserProgram(
    "playtest.browser", "", "A program and its arguments, to which a script passes each web page that the game opens.");

ScriptedBrowser::ScriptedBrowser() {
    // The frames of a script take no time, and the program couldn't keep up with its timeouts.
    game().frameEnded.listen(*this, [] {
        if (state<BrowserSignIn>().isWaiting()) usleep(useconds_t(ScriptFrame * 1e6));
    });
}

void ScriptedBrowser::open(const std::string& address) {
    OutsidePages::open(address);
    std::istringstream words(BrowserProgram.get());
    // The setting is split at white space alone, so quotes don't hold a path with spaces together.
    // The address is added afterwards as one last argument.
    std::vector<std::string> arguments{std::istream_iterator<std::string>(words), {}};
    if (arguments.empty()) return;
    arguments.push_back(address);
    std::vector<char*> argv(arguments.size() + 1);  // ends with null
    std::ranges::transform(arguments, argv.begin(), [](std::string& argument) { return argument.data(); });
    pid_t child = 0;
    // The call returns its error number instead of setting errno.
    if (const int error = posix_spawnp(&child, argv[0], nullptr, nullptr, argv.data(), environ))
        throw std::system_error(error, std::generic_category(), arguments[0]);
}

}  // namespace vantorel
