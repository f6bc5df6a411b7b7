// Starts the server on which players meet. `vantorel-server --help` lists the options.
#include <sys/resource.h>

#include <cstdio>

#include "engine/platform/command_line.h"
#include "server/server.h"

using namespace vantorel;

namespace {

/// Each connection takes a file, and the usual limit is 1,024.
void allowManyFiles() {
    rlimit files{};
    if (getrlimit(RLIMIT_NOFILE, &files)) return;
    files.rlim_cur = files.rlim_max;
    setrlimit(RLIMIT_NOFILE, &files);
}

void serve(const std::string& settingsFile) {
    const ServerSettings settings = readServerSettings(settingsFile);
    allowManyFiles();
    Server server(settings, openServerStore({settings.database, settings.workers, settings.documents}),
                  makeAccountCheck(settings.signIn));
    server.stopOnSignals();
    std::printf("Listening on %s\n", server.address().c_str());
    std::fflush(stdout);
    server.run();
}

}  // namespace

int main(int argc, char** argv) {
    std::string settingsFile;
    bool help = false;
    const std::vector<Option> options = {
        {"--settings", "FILE", "Serves players with these settings.",
         [&](const std::string& value) { return settingsFile = value, true; }},
        {"--help", "", "Prints this help.", [&](const std::string&) { return help = true; }}};
    try {
        parseOptions(options, {argv + 1, argv + argc});
        if (help)
            std::printf("Usage: vantorel-server OPTION...\nThe server on which players of Vantorel meet.\n\n%s",
                        describeOptions(options).c_str());
        else if (settingsFile.empty())
            throw UsageError("--settings is missing");
        else
            serve(settingsFile);
    } catch (const UsageError& error) {
        std::fprintf(stderr, "vantorel-server: %s\nTry 'vantorel-server --help'.\n", error.what());
        return 2;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "vantorel-server: %s\n", error.what());
        return 1;
    }
}
