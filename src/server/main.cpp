// Starts the server on which players meet. `vantorel-server --help` lists the options.
#include <malloc.h>
#include <sys/resource.h>

#include <cstdio>
#include <cstdlib>
#include <new>
#include <optional>
#include <utility>

#include "engine/base/guard.h"
#include "engine/base/log_times.h"
#include "engine/platform/command_line.h"
#include "server/operator_commands.h"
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

/// Returns the memory of long texts to the system once they are no longer needed. Otherwise the limit grows with the
/// longest of them, and the rest stays with the thread that has handled it. The server returns the rest once a minute.
void returnMemory() {
    mallopt(M_MMAP_THRESHOLD, 256 << 10);
    mallopt(M_TRIM_THRESHOLD, 16 << 20);  // the next message needs it again
}

/// Requests that can't get memory would leave others waiting for ever. A new process serves all players again.
[[noreturn]] void endWithoutMemory() {
    std::fputs("vantorel-server: the memory is used up\n", stderr);
    std::_Exit(1);
}

void serve(const std::string& settingsFile) {
    const ServerSettings settings = readServerSettings(settingsFile);
    allowManyFiles();
    returnMemory();
    std::set_new_handler(endWithoutMemory);
    engine::addTimesToLog();
    Server server(settings, openServerStore({settings.database, settings.workers, settings.documents}),
                  makeAccountCheck(settings.signIn));
    server.stopOnSignals();
    std::printf("Listening on %s\n", server.address().c_str());
    std::fflush(stdout);
    server.run();
}

/// Serves an operator. Whoever can write to the database needs no other right.
void execute(OperatorCommand command, const std::string& document, const std::string& database) {
    const auto store = openServerStore({.database = database, .connections = 1, .isForOperator = true});
    runOperatorCommand(*store, command, document);
}

}  // namespace

int main(int argc, char** argv) {
    std::string settingsFile, database, document;
    std::optional<OperatorCommand> command;
    bool help = false;
    const auto option = [&](OperatorCommand chosen) {
        return [&, chosen](const std::string& value) {
            document = value;
            return !std::exchange(command, chosen);
        };
    };
    const std::vector<Option> options = {
        {"--settings", "FILE", "Serves players with these settings.",
         [&](const std::string& value) { return settingsFile = value, true; }},
        {"--get", "DOCUMENT", "Prints a document as JSON, such as RemoteConfiguration/Values.",
         option(OperatorCommand::Get)},
        {"--set", "DOCUMENT", "Replaces a document with the JSON from the standard input.",
         option(OperatorCommand::Set)},
        {"--remove", "DOCUMENT", "Deletes a document.", option(OperatorCommand::Remove)},
        {"--database", "CONNECTION", "The database for these three, in place of the one in the settings.",
         [&](const std::string& value) { return database = value, true; }},
        {"--help", "", "Prints this help.", [&](const std::string&) { return help = true; }}};
    try {
        parseOptions(options, {argv + 1, argv + argc});
        if (help)
            std::printf("Usage: vantorel-server OPTION...\nThe server on which players of Vantorel meet.\n\n%s",
                        describeOptions(options).c_str());
        else if (settingsFile.empty() && (!command || database.empty()))
            throw UsageError("--settings is missing");
        else if (command)
            execute(*command, document, database.empty() ? readServerSettings(settingsFile).database : database);
        else
            serve(settingsFile);
    } catch (const UsageError& error) {
        std::fprintf(stderr, "vantorel-server: %s\nTry 'vantorel-server --help'.\n", error.what());
        return 2;
    } catch (const std::exception& error) {
        log("vantorel-server: " + std::string(error.what()));
        return 1;
    }
}
