/*
 * Measures how fast the database alone stores commits. The constructor switches statement logging
 * on while a callback makes the servers work, then rebuilds the transactions from the JSON log and
 * groups them by player. Later, `repeat` has `scriptOf` write each group as a pgbench script,
 * starts a pgbench process per connection, and adds up their rates. The database must have been
 * started with `databaseOptions`, since the constructor looks for the log at the place and in the
 * format that these set.
 */
#include "recorded_commits.h"

#include <glob.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <fstream>
#include <map>
#include <sstream>
#include <stdexcept>
#include <utility>

#include "core/vantorel.h"
#include "engine/data/data.h"
#include "engine/platform/storage.h"
#include "server/connection_pool.h"
#include "server/database.h"
#include "support/temp_folder.h"

using namespace vantorel;

namespace {

// Is relative, so PostgreSQL places it in its data directory, and the constructor looks for it
// under `data`.
constexpr const char* LogFolder = "recorded";

/// Parses "parameters: $1 = 'it''s', $2 = NULL".
std::vector<std::string> valuesIn(const std::string& detail) {
    std::vector<std::string> values;
    // Each search starts where the last value ended. The inner loop consumes a value whole, so a "
    // = '" inside of it isn't taken for another parameter.
    for (size_t at = detail.find(" = '"); at != detail.npos; at = detail.find(" = '", at)) {
        std::string& value = values.emplace_back();
        for (at += 4; at < detail.size(); at++) {
            // A doubled quote stands for one: in 'it''s', the first of the two is appended, and
            // both increments of `at` together step over the pair. A single quote ends the value.
            if (detail[at] != '\'')
                value += detail[at];
            else if (detail.compare(at, 2, "''") == 0)
                value += detail[at++];
            else
                break;
        }
    }
    return values;
}

/// Finds the program of the database that tools/postgres runs.
std::string findPgbench() {
    glob_t found{};
    glob("/usr/lib/postgresql/*/bin/pgbench", 0, nullptr, &found);
    glob("build/unpacked/postgresql/usr/lib/postgresql/*/bin/pgbench", GLOB_APPEND, nullptr, &found);
    // The second search appends to the results of the first, so an unpacked program wins over an
    // installed one. The path is copied because `globfree` releases it.
    const std::string program = found.gl_pathc ? found.gl_pathv[found.gl_pathc - 1] : "pgbench";
    globfree(&found);
    return program;
}

}  // namespace

std::vector<std::string> RecordedCommits::databaseOptions() {
    // The collector can only be switched on at the start of the database, unlike `log_statement`.
    // For a JSON log, PostgreSQL appends ".json" to the file name, and without rotation by size
    // the statements stay in one file. They are logged at the level LOG, which this minimum lets
    // through.
    return {"logging_collector=on",    "log_destination=jsonlog", std::string("log_directory=") + LogFolder,
            "log_filename=statements", "log_rotation_size=0",     "log_min_messages=log"};
}

RecordedCommits::RecordedCommits(const std::filesystem::path& databaseFolder, const std::string& connection,
                                 const std::function<void()>& play)
    : connection_(connection) {
    Database database(connection);
    // A reload only signals the database's processes, which take up the setting a little later.
    // Without the pause, the first statements of `play` could be absent from the log.
    const auto log = [&](const char* which) {
        database.runScript(std::string("ALTER SYSTEM SET log_statement = ") + which);
        database.runScript("SELECT pg_reload_conf()");
        sleep(1);
    };
    log("'all'");
    play();
    log("'none'");

    // Lines of several connections alternate in the log, so the statements of each process are
    // collected apart until its COMMIT.
    std::map<int64_t, Transaction> open;  // by the database's process
    std::map<std::string, std::vector<Transaction>> players;
    std::ifstream lines(databaseFolder / "data" / LogFolder / "statements.json");
    for (std::string line; std::getline(lines, line);) {
        const Data entry = Data::fromJson(line);
        const std::string message = entry["message"].isText() ? entry["message"].text() : "";
        // The lines look like "execute NAME: SQL", with the parameters in the detail. All other
        // messages are skipped.
        const size_t colon = message.find(": ");
        if (!message.starts_with("execute ") || colon == message.npos) continue;
        Transaction& transaction = open[entry["pid"].asInt()];
        const std::string sql = message.substr(colon + 2);
        // Whatever the process has executed before doesn't belong to the commit, and is dropped.
        if (sql.find("clock_timestamp") != sql.npos) transaction.clear();  // the first statement of a commit
        transaction.push_back({sql, valuesIn(entry["detail"].isText() ? entry["detail"].text() : "")});
        if (sql != "COMMIT") continue;
        const auto receipt = std::ranges::find_if(
            transaction, [](const Statement& each) { return each.sql.starts_with("INSERT INTO receipts"); });
        // The first value of the receipt tells whose commit it is. A transaction without a receipt
        // isn't kept. The exchange leaves an empty list for the next commit of this process.
        if (receipt != transaction.end()) players[receipt->values.at(0)].push_back(std::exchange(transaction, {}));
    }
    for (auto& [device, transactions] : players) players_.push_back(std::move(transactions));
    if (players_.empty()) throw std::runtime_error("no commit was recorded");
}

// Appends the values to `variables`, whose index is the number in the name: the value at 7 becomes
// :v7. One list must serve all transactions of a script, or their names would collide.
std::string RecordedCommits::scriptOf(const Transaction& transaction, std::vector<std::string>& variables) {
    // The servers send several statements in one round trip, and so must pgbench.
    std::string script = "\\startpipeline\n";
    for (const Statement& statement : transaction) {
        std::string sql = statement.sql;
        // What comes before BEGIN gets a round trip of its own.
        if (sql == "BEGIN") script += "\\endpipeline\n\\startpipeline\n";
        // The versions are later ones when it repeats a commit, which must store its documents all the same.
        const std::string failure = "'vantorel.check', 'failed'";
        if (const size_t at = sql.find(failure); at != sql.npos)
            sql.replace(at, failure.size(), "'vantorel.check', 'passed'");
        // Goes from the highest number down, because "$1" is also the beginning of "$12", which
        // would turn into ":v0" and a stray "2".
        for (size_t number = statement.values.size(); number > 0; number--) {
            const std::string& value = statement.values[number - 1];
            const std::string parameter = "$" + std::to_string(number);
            const std::string name = value.empty() ? "''" : ":v" + std::to_string(variables.size());
            if (!value.empty()) variables.push_back(value);  // pgbench has no empty variables
            for (size_t at = sql.find(parameter); at != sql.npos; at = sql.find(parameter, at))
                sql.replace(at, parameter.size(), name);
        }
        std::ranges::replace(sql, '\n', ' ');
        script += sql + ";\n";
    }
    return script + "\\endpipeline\n";
}

double RecordedCommits::repeat(int connections, int seconds) const {
    // Each process repeats the commits of other players, so that they don't wait for each other.
    const std::string program = findPgbench();
    // Yields text such as "-c NAME=VALUE -c NAME=VALUE", the form in which libpq takes options
    // from PGOPTIONS. The children inherit it when they are forked, so it may be removed only
    // after the loop.
    const Rows settings =
        ConnectionPool(connection_, 1)
            .connect()
            ->run({"SELECT string_agg('-c ' || name || '=' || setting, ' ') FROM pg_settings WHERE source = 'session'",
                   {}});
    setenv("PGOPTIONS", std::string(settings.text(0, 0)).c_str(), 1);  // those of the servers' connections
    const TempFolder folder;
    std::vector<pid_t> processes;
    std::vector<int> commits(size_t(connections), 0);
    for (size_t process = 0; process < size_t(connections); process++) {
        std::vector<std::string> variables;
        std::string script;
        constexpr size_t MostCommits = 40;  // the command line has a limit
        // With 4 connections, process 1 repeats the players 1, 5, 9 and so on.
        for (size_t player = process; player < players_.size(); player += size_t(connections))
            for (const Transaction& transaction : players_[player])
                if (size_t(commits[process]) < MostCommits) {
                    script += scriptOf(transaction, variables);
                    commits[process]++;
                }
        const auto path = folder.path / std::to_string(process);
        writeFile(path, script);
        // Pipelines don't work with pgbench's simple protocol, hence "prepared". By default, each
        // pgbench has a single client, so a process is a connection.
        std::vector<std::string> arguments{"pgbench", "-n", "-M", "prepared", "-T", std::to_string(seconds),
                                           "-f",      path};
        for (size_t i = 0; i < variables.size(); i++)
            arguments.insert(arguments.end(), {"-D", "v" + std::to_string(i) + "=" + variables[i]});
        arguments.push_back(connection_);
        // These point into `arguments`, which must not change any more before `execv`.
        std::vector<char*> texts;
        for (std::string& argument : arguments) texts.push_back(argument.data());
        texts.push_back(nullptr);
        if (const pid_t child = fork(); child == 0) {
            // The parent reads this file after the process has ended. If anything fails here,
            // `_exit` leaves without running the parent's destructors or exit handlers in the
            // child.
            if (!freopen((path.string() + ".result").c_str(), "w", stdout)) _exit(1);
            execv(program.c_str(), texts.data());
            _exit(1);
        } else {
            processes.push_back(child);
        }
    }
    unsetenv("PGOPTIONS");
    double sum = 0;
    for (size_t process = 0; process < processes.size(); process++) {
        int status = 0;
        waitpid(processes[process], &status, 0);
        std::string result;
        readFile(folder.path / (std::to_string(process) + ".result"), result);
        const size_t rate = result.find("tps = ");
        if (status != 0 || rate == result.npos) throw std::runtime_error("pgbench failed");
        // pgbench counts runs of the whole script, which holds several commits: 12.5 runs a second
        // of 40 commits are 500 commits a second.
        sum += std::stod(result.substr(rate + 6)) * commits[process];
    }
    return sum;
}
