// Measures vantorel-server with a large community. It starts its own database and servers, and connects only to those.
// docs/server.md explains the results.
#include <sys/resource.h>

#include <cstdio>
#include <filesystem>
#include <optional>

#include "community.h"
#include "engine/data/describe.h"
#include "engine/platform/command_line.h"
#include "players.h"
#include "recorded_commits.h"
#include "records/documents/document_index.h"
#include "server/database.h"
#include "server/server_settings.h"
#include "server/server_store.h"
#include "support/postgres.h"
#include "support/server_process.h"

using namespace vantorel;

namespace {

// measureCommits hands pgbench the same total, 8 * 2 servers = 16, so both sides of the comparison
// change together.
constexpr int Workers = 8;  // of each server

struct Options {
    int users = 1'000'000, players = 10'000, seconds = 60;
    std::string folder;

    // The total over both servers: the default of 10,000 players gives 300. Players::play splits
    // it among its threads.
    double commits() const { return players * .03; }  // a second
};

// Seconds of the steady clock, which setting the system time does not move. Its start is
// arbitrary, so use the difference of two calls.
double now() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }

/// Prints one row of the result, and remembers whether all targets were reached.
class Report {
public:
    // A value equal to its target counts as reached. `allReached` can only turn false, so a single
    // miss decides the exit code. NaN compares false either way and is therefore a miss.
    void add(const char* name, double value, const char* unit, double target, bool isAtLeast = false) {
        const bool isReached = isAtLeast ? value >= target : value <= target;
        std::printf("%-48s %10.4g %-5s (target: %s %g)%s\n", name, value, unit, isAtLeast ? "at least" : "at most",
                    target, isReached ? "" : "  MISSED");
        std::fflush(stdout);
        allReached = allReached && isReached;
    }
    bool allReached = true;
};

double memoryOf(const std::vector<std::unique_ptr<ServerProcess>>& servers) {
    double bytes = 0;
    for (const auto& server : servers) bytes += server->memory();
    return bytes;
}

// Times the queries in this process, directly on the store, with no server in between. Of 25 runs
// the first 5 are a warm-up, and the median of the other 20 counts.
void measureQueries(const std::string& connection, const Community& community, Report& report) {
    const auto store = openServerStore({.database = connection});
    // With 1,000,000 users this is player 250,000: (250,000 - 1) / 20 = 12,499 is below the 25,000
    // teams, which makes it team 12,500.
    const int player = community.players / 4;  // in a team
    Caller caller{deviceIdOf(Community::deviceKey(player)), {}, std::to_string(player), false};
    for (const char* platform : {"Google", "Apple", "Facebook"}) caller.accounts[platform] = Community::Account;
    const std::vector<GameQuery> queries = queriesOf(community, player);
    // Whoever adds an index must also have a query in queriesOf that it serves, or the benchmark
    // stops here instead of leaving the index unmeasured.
    for (const DocumentIndex& index : documentIndexes())
        if (std::ranges::none_of(queries, [&](const auto& each) { return index.serves(each.query); }))
            throw std::runtime_error("no query of the benchmark uses an index of " + index.example().collection.text());
    double slowest = 0;
    for (const auto& [name, query, isLive] : queries) {
        std::vector<double> times;
        std::vector<StoredDocument> found;
        for (int i = 0; i < 25; i++) {
            found.clear();
            const double begin = now();
            const Reply reply = store->read()->find(caller, query, found);
            if (i >= 5) times.push_back((now() - begin) * 1000);
            if (!reply) throw std::runtime_error("the query for " + name + " failed: " + reply.text);
        }
        std::printf("    %-44s %10.2f ms, %zu documents\n", name.c_str(), quantile(times, .5), found.size());
        // Queries of other collections are printed, but do not count towards the target.
        if (isIndexed(query.collection)) slowest = std::max(slowest, quantile(times, .5));
    }
    report.add("slowest indexed query", slowest, "ms", 20);
}

// Measures the highest throughput: 200 players who do not listen, and who send the next commit as
// soon as the last is answered. The result is judged relative to pgbench on the same database,
// which makes the target less dependent on the machine.
void measureCommits(const Postgres& database, const Community& community, const PlayersOptions& options,
                    Report& report) {
    constexpr double Seconds = 10;
    PlayersOptions few = options;
    few.listen = false;
    few.count = 200;
    Players players(community, few);
    // The function plays for 2 s at 100 commits a second, so about 200 commits. It uses the same
    // connected players as the measurement below.
    const RecordedCommits recorded(database.folder(), database.connection, [&] { players.play(2, 100); });
    players.play(2, 0);  // warms up
    const double servers = players.play(Seconds, 0).commitsPerSecond();
    const double pgbench = recorded.repeat(Workers * int(options.ports.size()), int(Seconds));
    std::printf("    %.0f commits a second, and pgbench %.0f\n", servers, pgbench);
    report.add("commits, compared with pgbench", servers / pgbench, "", .7, true);
}

// Plays at a fixed rate with everybody listening. The memory is read before the first player
// connects and again while `players` still holds the connections; their difference is what the
// players cost.
void measurePlayers(const std::vector<std::unique_ptr<ServerProcess>>& servers, const Community& community,
                    const PlayersOptions& options, const Options& load, Report& report) {
    const double before = memoryOf(servers), begin = now();
    Players players(community, options);
    std::printf("    %d players connected in %.0f s\n", options.count, now() - begin);
    // A warm-up of 5 s at the same rate, whose result is dropped.
    players.play(5, load.commits());
    const LoadResult measured = players.play(load.seconds, load.commits());
    std::printf("    %.0f commits a second, %zu chat messages received, %d missing, %d failed requests\n",
                measured.commitsPerSecond(), measured.chats.size(), measured.missedChats, measured.failures);
    report.add("answer, median", quantile(measured.answers, .5) * 1000, "ms", 100);
    report.add("answer, 99%", quantile(measured.answers, .99) * 1000, "ms", 1000);
    report.add("chat delivery, median", quantile(measured.chats, .5) * 1000, "ms", 100);
    report.add("chat delivery, 99%", quantile(measured.chats, .99) * 1000, "ms", 1000);
    report.add("memory for each player", (memoryOf(servers) - before) / options.count / 1000, "KB", 200);
    report.add("traffic for each player", measured.bytesReceived / measured.seconds / options.count / 1000, "KB/s", 20);
    report.add("lost chat messages and failed requests", measured.missedChats + measured.failures, "", 0);
}

// Returns whether all targets were reached. The order of the local variables matters: they are
// destroyed in reverse, so the servers go before the certificate and the database they use, and a
// temporary folder goes last.
bool run(const Options& options) {
    // Each simulated player needs a socket here and another in a server. The soft limit of open
    // files is often far too low for 10,000 of them, so it is raised to the hard limit, which
    // child processes inherit.
    rlimit files{};
    getrlimit(RLIMIT_NOFILE, &files);
    files.rlim_cur = files.rlim_max;
    setrlimit(RLIMIT_NOFILE, &files);

    std::optional<TempFolder> temporary;
    if (options.folder.empty()) temporary.emplace();
    const std::filesystem::path folder = temporary ? temporary->path : std::filesystem::path(options.folder);
    const bool isNew = !std::filesystem::exists(folder / "filled");
    std::vector<std::string> settings{"shared_buffers=2GB", "max_wal_size=8GB", "max_connections=100",
                                      "effective_io_concurrency=100"};
    for (const std::string& option : RecordedCommits::databaseOptions()) settings.push_back(option);
    // The `players` of the community are all users of the database; those who play at once are its
    // `devoted` ones, as they need friends and chats.
    Community community{options.users, options.players, Date::fromUnix(std::time(nullptr)).midnight()};
    if (isNew) {
        std::vector<std::string> fast = settings;
        fast.insert(fast.end(), {"fsync=off", "autovacuum=off"});
        // This instance lives only in this block, because two cannot run on one folder. Without
        // fsync and autovacuum it fills faster; the measured instance below starts without these
        // two settings.
        Postgres database(folder, fast);
        const double begin = now();
        fillDatabase(database.connection, community);
        std::printf("Filled the database with %d users in %.0f s\n", options.users, now() - begin);
        Database(database.connection).runScript("CHECKPOINT");
        // Written last: if the filling throws, the marker is missing and the folder still counts
        // as new.
        writeFile(folder / "filled", std::to_string(community.today.ticks));
    }
    // The documents are dated by the day of the filling, so a folder that is used again needs that
    // day and not the current one. The marker holds nothing else; the numbers of users and players
    // come from the command line each time.
    std::string day;
    readFile(folder / "filled", day);
    community.today.ticks = std::stoll(day);

    Report report;
    const Postgres database(folder, settings);
    measureQueries(database.connection, community, report);

    const TempFolder certificate;
    const std::string command = "cd '" + certificate.path.string() +
                                "' && openssl req -x509 -newkey ec -pkeyopt ec_paramgen_curve:prime256v1 -nodes"
                                " -subj /CN=benchmark -keyout key.pem -out certificate.pem 2>/dev/null";
    if (std::system(command.c_str()) != 0) throw std::runtime_error("openssl made no certificate");
    ServerSettings server;
    server.certificate = certificate.path / "certificate.pem";
    server.key = certificate.path / "key.pem";
    server.database = database.connection;
    server.workers = Workers;
    // The players commit far faster than people would, and the limits must not hold them back.
    server.limits.requestsPerSecond = 1e6;
    server.limits.changeBurst = 1'000'000;
    std::vector<std::unique_ptr<ServerProcess>> servers;
    PlayersOptions players;
    players.count = options.players;
    // Both servers get the same settings and the same database. A player's number decides the
    // server, so teammates are on different ones and their chat has to pass from one server to the
    // other.
    for (int i = 0; i < 2; i++) {
        servers.push_back(std::make_unique<ServerProcess>(toData(server).map()));
        // Keeps what follows the last colon: an address ending in ":4567" gives "4567".
        players.ports.push_back(servers.back()->address.substr(servers.back()->address.rfind(':') + 1));
    }
    measureCommits(database, community, players, report);
    measurePlayers(servers, community, players, options, report);
    return report.allReached;
}

}  // namespace

// Returns 0 if all targets were reached or help was asked for, 1 if one was missed, and 2 after an
// error or a wrong option.
int main(int argc, char** argv) {
    std::setvbuf(stdout, nullptr, _IOLBF, 0);  // to follow it in a file
    Options options;
    bool help = false;
    // Makes a parser that stores the number in the given option and returns false unless it is
    // positive. As atoi gives 0 for "abc", this is refused too.
    const auto number = [](int& to) {
        return [&to](const std::string& value) { return (to = std::atoi(value.c_str())) > 0; };
    };
    const std::vector<Option> accepted = {
        {"--users", "COUNT", "The database has so many users. Default: 1,000,000.", number(options.users)},
        {"--players", "COUNT", "So many of them play at once. Default: 10,000.", number(options.players)},
        {"--seconds", "COUNT", "They play for so long. Default: 60.", number(options.seconds)},
        {"--folder", "FOLDER", "Keeps the database in the folder, and uses it again the next time.",
         [&](const std::string& value) { return options.folder = value, true; }},
        {"--help", "", "Prints this help.", [&](const std::string&) { return help = true; }}};
    try {
        parseOptions(accepted, {argv + 1, argv + argc});
        // Teams are filled from player 1 upwards and end at half of the users: 1,000,000 users
        // allow at most 500,000 players.
        if (options.players > options.users / 2) throw UsageError("only half of the users are in a team and can play");
        if (!help) return run(options) ? 0 : 1;
        std::printf("Usage: server_benchmark OPTION...\nMeasures the server with a large community.\n\n%s",
                    describeOptions(accepted).c_str());
    } catch (const std::exception& error) {
        std::fprintf(stderr, "server_benchmark: %s\n", error.what());
        return 2;
    }
}
