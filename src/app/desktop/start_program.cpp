/*
 * Starts the program again from its own path, detached from the process that calls it. The child
 * gets its own session, no input or output, and none of the caller's open files or blocked
 * signals, but it does inherit the environment.
 */
#include "app/desktop/start_program.h"

#include <fcntl.h>
#include <spawn.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>

namespace vantorel {

namespace {
// Read at the start: after an update, the link names a deleted file.
const std::filesystem::path Program = std::filesystem::read_symlink("/proc/self/exe");
}  // namespace

std::filesystem::path programPath() { return Program; }

void startProgram(const std::vector<std::string>& arguments) {
    std::vector<std::string> all = {programPath()};
    all.insert(all.end(), arguments.begin(), arguments.end());
    std::vector<char*> argv(all.size() + 1);  // ends with null
    // The pointers lead into the strings of all, which must stay unchanged until the spawn.
    std::ranges::transform(all, argv.begin(), [](std::string& argument) { return argument.data(); });

    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_addopen(&files, STDIN_FILENO, "/dev/null", O_RDWR, 0);
    posix_spawn_file_actions_adddup2(&files, STDIN_FILENO, STDOUT_FILENO);
    posix_spawn_file_actions_adddup2(&files, STDIN_FILENO, STDERR_FILENO);
    // Must follow the three steps above, which fill the handles 0 to 2. Locks and connections from
    // 3 up stay with the parent.
    posix_spawn_file_actions_addclosefrom_np(&files, STDERR_FILENO + 1);
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    sigset_t none;
    sigemptyset(&none);
    // The reminder process blocks SIGTERM, and a child would inherit that.
    posix_spawnattr_setsigmask(&attributes, &none);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSID | POSIX_SPAWN_SETSIGMASK);
    pid_t child = 0;
    posix_spawn(&child, all.front().c_str(), &files, &attributes, argv.data(), environ);
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&files);
}

}  // namespace vantorel
