// Lets guests send random requests to a server beside ordinary players, who mustn't notice. It starts its own database
// and server, and connects only to these. docs/endurance.md explains it.
#include <algorithm>
#include <cstdio>
#include <iostream>
#include <mutex>
#include <optional>
#include <span>
#include <sstream>

#include "../server_benchmark/community.h"
#include "../server_benchmark/players.h"
#include "engine/platform/command_line.h"
#include "guests.h"
#include "records/access/save_access.h"
#include "records/documents/document_paths.h"
#include "records/teams/team_detail.h"
#include "server/connection_pool.h"
#include "support/postgres.h"
#include "support/server_process.h"

using namespace vantorel;

namespace {

// The players 1 to 40 are honest, and the numbers above them belong to guests. It has to be a
// multiple of `Community::Members`, because `makeGuests` begins with a whole team.
constexpr int HonestPlayers = 40, MostGuests = 10;
constexpr double MB = 1e6;
// Sanitizers make the server slow, and it takes three times as much memory.
#if defined(__SANITIZE_ADDRESS__)
constexpr bool IsSanitized = true;
#elif defined(__has_feature)
// Clang reports the sanitizer this way, while GCC defines the macro above. The check has a branch
// of its own because other compilers may not know `__has_feature`.
constexpr bool IsSanitized = __has_feature(address_sanitizer);
#else
constexpr bool IsSanitized = false;
#endif
constexpr double MostMemory = IsSanitized ? 3000 : 1000;  // MB

// Filled from the command line, except for the server's address, which `Endurance` sets once the
// server runs.
struct Options {
    double minutes = 60;
    GuestsOptions guests;
};

double now() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }

/// Long documents cost the most. A guest can write these within a minute, and famous players have as many visitors.
void lengthenDocuments(const std::string& connection, const std::vector<GuestIdentity>& guests) {
    // The updates below change only rows that exist, so `fillDatabase` must have run before.
    const auto database = ConnectionPool(connection, 1).connect();
    engine::Random random;
    const std::string slow = slowToCompress(900'000, random);
    for (const GuestIdentity& guest : guests) {
        // The text goes between quotes as it is, so it must not contain anything that JSON would
        // need escaped. The list gets 15,001 zeros.
        database->run(
            {"INSERT INTO documents (collection, id, version, keys, body) SELECT $1, 'GlobalData', 1, '{}',"
             " '{\"Items\":\"' || $2 || '\",\"Levels\":[0' || repeat(',0', 15000) || ']}'",
             {saveDocuments(guest.id).text(), slow}});
        // Cutting off the last character, the closing brace, opens the object again for one more
        // field of 54,000 characters. The document must already have a field, or the comma would
        // make it invalid.
        database->run(
            {"UPDATE documents SET body = left(body, -1) || ',\"Items\":\"' || repeat('1,2,3,', 9000) || '\"}'"
             " WHERE collection = $1 AND id = $2",
             {FirebaseDocumentPaths::GetLBDataPath().text(), guest.id}});
        // Replaces the visitors by 4900 entries, from "1" to "4900".
        database->run(
            {"UPDATE documents SET body = (SELECT json_object_agg(id, true) FROM generate_series(1, 4900) AS id)"
             " WHERE collection = $1 AND id = $2",
             {FirebaseDocumentPaths::getLBVisitors(guest.id).collection().text(), guest.id}});
    }
}

/// The guests are players like others, and have chatted with friends in their team.
std::vector<GuestIdentity> makeGuests(const Community& community) {
    std::vector<GuestIdentity> guests;
    // The guest at index 0 is player 41, and the others follow without a gap. The search for teams
    // below depends on this order.
    for (int number = HonestPlayers + 1; number <= community.players; number++) {
        GuestIdentity& guest = guests.emplace_back(std::to_string(number), Community::deviceKey(number));
        for (int other = 1; other <= HonestPlayers; other++) guest.others.push_back(std::to_string(other));
        // Queries with a limit count as leaderboards. Crowds choose one by a remainder of their
        // number, so each guest needs at least one.
        for (const GameQuery& each : queriesOf(community, number)) {
            guest.queries.push_back(each.query);
            if (each.query.maxResults > 0) guest.leaderboards.push_back(each.query);
        }
    }
    // Starts with the first team after the honest players. With 20 members, group 2 begins at
    // index 2 * 20 - 40 = 0, and group 3 at 20.
    for (int group = HonestPlayers / Community::Members; group < community.groups(); group++)
        community.documentsOf(group, [&](const DocumentPath& path, const Data::Map& fields) {
            const auto members = TeamDetail::memberIdsIn(fields);
            const auto first = guests.begin() + group * Community::Members - HonestPlayers;
            for (GuestIdentity& guest : std::span(first, size_t(Community::Members)))
                if (path.text().find(guest.id) != std::string::npos || std::ranges::count(members, guest.id) > 0)
                    guest.documents.push_back({path, fields, 1});
        });
    // Gives each guest 31 documents of a save: GlobalData and TruckDoc_1 to TruckDoc_30.
    for (GuestIdentity& guest : guests)
        for (int truck = 0; truck <= 30; truck++) {
            const std::string name = truck == 0 ? "GlobalData" : "TruckDoc_" + std::to_string(truck);
            guest.documents.push_back({saveDocuments(guest.id) / name, Data::Map{{"Items", "1,2,3"}}, 1});
        }
    return guests;
}

/// How long players have waited, in seconds.
class Waits {
public:
    // The limit is in seconds and holds for every single wait, not for an average.
    Waits(const char* of, double most) : what(of), limit(most) {}
    const char* const what;
    const double limit;

    // Is called on the threads of the players while the watcher reads, hence the lock.
    void count(double seconds) {
        const std::lock_guard lock(mutex_);
        all_.push_back(seconds);
        longestLately_ = std::max(longestLately_, seconds);
    }
    double within(double part) const {
        const std::lock_guard lock(mutex_);
        return quantile(all_, part);
    }
    // Starts again from 0, so a second caller would take maxima away from the watcher.
    double longestLately() {  // since the last call
        const std::lock_guard lock(mutex_);
        return std::exchange(longestLately_, 0);
    }
    // Calls `quantile` itself, since `within` would lock the same mutex again and never return.
    // Three significant digits are printed, so 12.345 ms appears as 12.3.
    std::string describe() const {
        std::ostringstream text;
        text.precision(3);
        const std::lock_guard lock(mutex_);
        text << all_.size() << " " << what << ", half of them within " << quantile(all_, .5) * 1000
             << " ms, 99 % within " << quantile(all_, .99) * 1000 << " ms, all within " << quantile(all_, 1) * 1000
             << " ms";
        return text.str();
    }

private:
    mutable std::mutex mutex_;
    // Is never cleared, so what is printed after a later phase also includes the earlier ones.
    std::vector<double> all_;
    double longestLately_ = 0;
};

// Fills a database, starts a server on it, and plays three phases with more and more guests. A
// watcher thread checks the limits during each phase, and `judgeAll` checks the totals at the end.
// Any breach sets `isGood_` to false, and nothing sets it back.
class Endurance {
public:
    explicit Endurance(const Options& options) : options_(options) {
        fillDatabase(postgres_.connection, community_);
        // Only the first identities send requests as guests, so only they get long documents. The
        // others just join swarms.
        lengthenDocuments(postgres_.connection, {guests_.begin(), guests_.begin() + MostGuests});
        // Starts only after the database is filled. Guests connect from the proxy's address and
        // name another one in a PROXY line, so that they seem to come from different computers.
        server_.emplace(Data::Map{{"database", postgres_.connection},
                                  {"trustedProxies", Data::List{GuestsOptions::Proxy}},
                                  {"proxyProtocol", true}});
        options_.guests.server = server_->address;
    }

    /// Returns whether all limits were kept.
    bool run() {
        PlayersOptions honest;
        honest.ports = {server_->address.substr(server_->address.rfind(':') + 1)};
        honest.count = HonestPlayers;
        honest.isEncrypted = false;
        honest.onAnswer = [this](double seconds) { answers_.count(seconds); };
        honest.onLeaderboard = [this](double seconds) { leaderboards_.count(seconds); };
        honest.onChat = [this](double seconds) { chats_.count(seconds); };
        honest.onMembers = [this](double seconds) { members_.count(seconds); };
        Players players(community_, honest);
        // The three phases share the time: of 60 minutes, they take 6, 18 and 36. The first has no
        // guests and shows what the players cause alone.
        play(players, .1 * options_.minutes, 0);
        // Measured after the first phase, so that the memory and data which the players need
        // anyway aren't blamed on the guests.
        const double memory = server_->memory(), size = databaseSize();
        std::printf("Before: %s\n", describeAnswers().c_str());

        play(players, .3 * options_.minutes, 1);
        play(players, .6 * options_.minutes, MostGuests);
        if (!hasEnded()) judgeAll(memory, size);
        if (!isGood_) std::printf("The server's log:\n%s", server_->log().c_str());
        return isGood_;
    }

private:
    // A sample is too short to judge times or the return of memory, so it only checks failures,
    // the highest memory and the growth of the database.
    void judgeAll(double memory, double size) {  // with the earlier memory and size of the database
        if (!options_.guests.isSample) {
            judge("99 % of the answers", answers_.within(.99) * 1000, 50, "ms");
            for (const Waits* each : waits_)
                judge((std::string("the slowest of all ") + each->what).c_str(), each->within(1) * 1000,
                      each->limit * 1000, "ms");
        }
        // On a slow server, a commit may lose against others until it has taken too much of the processor.
        judge("failed requests of players", failures_, IsSanitized ? 5 : 0, "");
        judge("the most memory", mostMemory_ / MB, MostMemory, "MB");
        if (!options_.guests.isSample) {  // the server returns memory to the system once a minute
            // Waits for up to 900 * 0.1 s = 90 s, which is longer than the server's interval, and
            // stops as soon as the limit is met.
            for (int i = 0; i < 900 && server_->memory() > memory + 100 * MB; i++) usleep(100'000);
            judge("more memory than before the guests", (server_->memory() - memory) / MB, 100, "MB");
        }
        judge("growth of the database", (databaseSize() - size) / MB, 1000, "MB");
    }

    void play(Players& players, double minutes, int guestCount) {
        const double end = now() + minutes * 60;
        // Must be declared before the watcher, which refers to it. The guests begin at once, and
        // at the end of this method their destructor waits until all have left.
        std::optional<Guests> guests;
        if (guestCount > 0) guests.emplace(options_.guests, guests_, guestCount);
        std::jthread watcher([&](const std::stop_token& stop) {
            while (!stop.stop_requested() && !hasEnded()) {
                usleep(50'000);
                watch(guests);
            }
        });
        // Plays in slices of at most 60 s: with 90 s left, one of 60 and one of 30. Each ends
        // early if the server does.
        while (now() < end && !hasEnded())
            failures_ += players.play(std::min(end - now(), 60.), 10, [&] { return hasEnded(); }).failures;
        // The watcher has to be finished before its results are read, because `mostMemory_` has no
        // lock.
        watcher.request_stop();
        watcher.join();
        if (guests)
            std::printf("%d guests have sent %d requests. Meanwhile: %s\n", guestCount, guests->sent(),
                        describeAnswers().c_str());
    }

    void watch(const std::optional<Guests>& guests) {
        const double memory = server_->memory();
        mostMemory_ = std::max(mostMemory_, memory);
        if (memory == 0) report("the server has ended", guests);
        if (memory > MostMemory * MB) report("the server takes " + std::to_string(int(memory / MB)) + " MB", guests);
        // The maximum is fetched in a sample too, although it isn't compared there.
        for (Waits* each : waits_)
            if (const double longest = each->longestLately(); longest > each->limit && !options_.guests.isSample)
                report("One of the " + std::string(each->what) + " took " + std::to_string(longest) + " s", guests);
    }
    // Every breach counts, but at most one in 10 s is printed, so that a slow server doesn't flood
    // the output. The seed is printed to let a later run draw from the same requests.
    void report(const std::string& breach, const std::optional<Guests>& guests) {
        isGood_ = false;
        if (now() < nextReport_) return;
        nextReport_ = now() + 10;
        std::printf("%s. The requests, with seed %d:\n%s", breach.c_str(), int(options_.guests.seed),
                    guests ? guests->describeRunning().c_str() : "");
    }

    std::string describeAnswers() const {
        std::string text;
        for (const Waits* each : waits_) text += (text.empty() ? "" : "; ") + each->describe();
        return text;
    }
    // A value equal to the limit is still good, so a limit of 0 allows no failure but passes
    // without one.
    void judge(const char* what, double value, double most, const char* unit) {
        const bool isKept = value <= most;
        std::printf("%-40s %10.1f %s (at most %g)%s\n", what, value, unit, most, isKept ? "" : "  MISSED");
        if (!isKept) isGood_ = false;
    }
    double databaseSize() {
        Database database(postgres_.connection);
        return double(database.run({"SELECT pg_database_size(current_database())", {}}).number(0, 0));
    }
    // The process takes no memory once it has ended.
    bool hasEnded() const { return server_->memory() == 0; }

    Options options_;
    // All play in teams of 20 and have friends. The best players of the lists are among them.
    const Community community_{400, 100, Date::fromUnix(std::time(nullptr)).midnight()};
    // Is built from `community_`, which must therefore be declared before it.
    const std::vector<GuestIdentity> guests_ = makeGuests(community_);
    // Stands before the server, because members are destroyed in reverse order: the server ends
    // while its database still runs.
    const Postgres postgres_;
    // Is optional because it can start only in the constructor's body, after the database has been
    // filled.
    std::optional<ServerProcess> server_;
    Waits answers_{"answers", 1}, leaderboards_{"leaderboards", 3};
    Waits chats_{"messages to the team", 1}, members_{"changes in the list of members", 3};
    // Lets the watcher, the descriptions and the final judgement go through the same list. It
    // points to members, so this object must not be copied or moved.
    const std::vector<Waits*> waits_{&answers_, &leaderboards_, &chats_, &members_};
    // During a phase, only the watcher touches these. The main thread reads the memory after
    // joining it, so they need no lock.
    double mostMemory_ = 0, nextReport_ = 0;
    int failures_ = 0;
    // Both the watcher and the main thread write it.
    std::atomic<bool> isGood_ = true;
};

}  // namespace

// Returns 0 if all limits were kept, 1 if one was missed, and 2 after an exception, such as a
// server that didn't start.
int main(int argc, char** argv) {
    std::setvbuf(stdout, nullptr, _IOLBF, 0);  // to follow it in a file
    Options options;
    bool help = false;
    // Each function stores its value and returns whether it is usable. Text that isn't a number
    // gives 0 minutes, which is refused.
    const std::vector<Option> accepted = {
        {"--minutes", "COUNT", "Ends after so long. Default: 60.",
         [&](const std::string& value) { return (options.minutes = std::atof(value.c_str())) > 0; }},
        {"--seed", "NUMBER", "Another number gives other requests. Default: 1.",
         [&](const std::string& value) {
             return options.guests.seed = std::strtoul(value.c_str(), nullptr, 10), true;
         }},
        {"--requests", "NUMBERS", "Sends only these, such as 17,4711.",
         [&](const std::string& value) {
             // Splits at commas, so "17,4711" gives two numbers. Any number here also turns off
             // the swarms and the repetition of costly requests.
             std::istringstream numbers(value);
             for (std::string number; std::getline(numbers, number, ',');)
                 options.guests.numbers.push_back(std::atoi(number.c_str()));
             return true;
         }},
        {"--sample", "", "Takes half a minute, and ignores how long answers take.",
         [&](const std::string&) { return options.minutes = .5, options.guests.isSample = true; }},
        {"--help", "", "Prints this help.", [&](const std::string&) { return help = true; }}};
    try {
        parseOptions(accepted, {argv + 1, argv + argc});
        if (!help) return Endurance(options).run() ? 0 : 1;
        std::printf("Usage: server_endurance OPTION...\nTries to make players on a server wait.\n\n%s",
                    describeOptions(accepted).c_str());
    } catch (const std::exception& error) {
        std::fprintf(stderr, "server_endurance: %s\n", error.what());
        return 2;
    }
}
