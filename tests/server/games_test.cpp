// Whole games play together on a real server, with its database and a sign-in provider.
#include <csignal>
#include <regex>
#include <set>

#include "core/platform.h"
#include "engagement/inbox/operator_mail.h"
#include "records/access/save_access.h"
#include "records/documents/document_paths.h"
#include "records/documents/document_rules.h"
#include "server/database.h"
#include "server/operator_client.h"
#include "server/played_games.h"
#include "support/find_in_folder.h"
#include "support/server_process.h"

using namespace vantorel;

namespace {

/// Searches everything that the server has stored, whatever the tables are.
class WholeDatabase {
public:
    explicit WholeDatabase(const std::string& connection) : database_(connection) {}

    /// Returns the rows that match, each after the name of its table.
    std::vector<std::string> find(const std::string& pattern) {
        std::vector<std::string> found;
        // The list of tables comes from the database itself, so a table that is added later is
        // searched without any change here.
        const Rows tables = database_.run({"SELECT tablename FROM pg_tables WHERE schemaname = 'public'", {}});
        for (int table = 0; table < tables.size(); table++) {
            const std::string name(tables.text(table, 0));
            // A table's name cannot be a bound parameter, so it is joined into the text; the
            // pattern is bound. The cast turns a whole row into one text such as "(a,b,c)", so one
            // regular expression covers all columns.
            const Rows rows =
                database_.run({"SELECT each::text FROM " + name + " AS each WHERE each::text ~ $1", {pattern}});
            for (int row = 0; row < rows.size(); row++) found.push_back(name + " " + std::string(rows.text(row, 0)));
        }
        return found;
    }
    int saves() {
        return database_.run({"SELECT FROM documents WHERE collection = $1", {saveMappings().text()}}).size();
    }
    // Looks for the account as plain text, not as a pattern. Unless exactly one save names it, the
    // result is a text that is no id, so the expectations that use it fail instead of matching a
    // wrong player.
    std::string saveOf(const std::string& account) {
        const Rows found = database_.run({"SELECT id FROM documents WHERE collection = $1 AND strpos(body, $2) > 0",
                                          {saveMappings().text(), account}});
        return found.size() == 1 ? std::string(found.text(0, 0)) : "none or several";
    }
    /// Returns the kinds of documents of which none names the player.
    std::set<std::string> kindsWithout(const std::string& player) {
        std::set<std::string> kinds;
        for (const std::string& pattern : documentPatterns()) {
            if (pattern.starts_with("Test") || pattern.starts_with("NetworkNotes")) continue;  // of other tests
            const std::string path = std::regex_replace(pattern, std::regex("\\*"), "[^/]+");
            const Rows found = database_.run(
                {"SELECT FROM documents WHERE collection || '/' || id ~ $1 AND documents::text ~ $2 LIMIT 1",
                 {"^" + path + "$", player}});
            // A kind of which nothing at all is stored lands here as well. So a new kind of
            // document that no game in this test writes makes the expectation fail, too.
            if (found.size() == 0) kinds.insert(pattern);
        }
        return kinds;
    }

private:
    Database database_;
};

}  // namespace

TEST_F(GamesOnAServer, AreFriendsInOneTeamUntilOneOfThemDeletesHerData) {
    const ServerProcess server(settings());
    WholeDatabase stored(database.connection);
    const TempFolder phone, tablet;

    // Commits as an operator through a store of its own on the same database, and steps a game
    // until the answer is there, for at most 600 frames of 0.02 s, or 12 s of game time. The
    // assertion leaves only this lambda, not the test.
    const auto write = [&](const std::function<Answer<Reply>(Documents&, Date now)>& request) {
        GameOptions options;
        options.date = Date::now();
        Game game(options);
        const auto operators = operatorOf(std::shared_ptr(openServerStore({database.connection})));
        const Answer<Reply> answer = request(*operators, game.clock.utc);
        for (int frame = 0; frame < 600 && !answer.given(); frame++) game.step(.02);
        ASSERT_TRUE(answer.given());
    };
    write([](Documents& operators, Date now) {
        return SendInboxMessageTo(operators, {.messageSendTime = now.ticks,
                                              .messageText = "Welcome to the server!",
                                              .messageRewardData = {{int(RewardType::Coin), 300}},
                                              .sendTo = {"Android"},
                                              .version = Platform().appVersion});
    });
    // Long ids, so that a search finds nothing else.
    write([](Documents& operators, Date) {
        return operators.set(saveIdCounter(), {{SaveIdCounterField, int64_t(8'100'200'300)}});
    });
    {
        // Both games live until the block ends, so they run side by side, and both are gone before
        // the tablet starts.
        const PlayedGame ben("ben", server.address), ann("ann", server.address, phone.path);
    }
    {
        const PlayedGame game("anns_tablet", server.address, tablet.path);
    }

    const std::string ann = stored.saveOf("ann@example.com"), ben = stored.saveOf("ben@example.com");
    EXPECT_EQ(stored.saves(), 2) << "the guest that the tablet had before is gone";
    // Puts Ann's id into one more kind of document, so that the search after her deletion covers
    // this kind, too.
    write([&](Documents& operators, Date now) {
        return operators.set(FirebaseDocumentPaths::GetSpinJackpotUserRoot(),
                             {{"UserId", ann}, {"DisplayName", "Ann"}, {"Time", now.ticks}});
    });
    // Ann has used everything. Let her use a new kind of document too, unless it has nothing of a player's.
    EXPECT_EQ(stored.kindsWithout(ann),
              (std::set<std::string>{"FBLeaderBoardNew/LeaderBoard/Inbox/*", "FBLeaderBoardNew/LeaderBoard/LBChat/*",
                                     "RemoteConfiguration/*", "UniqueIDRoot/UniqueIDDoc"}));

    {
        const PlayedGame game("ann_deletes", server.address, phone.path);
    }
    {
        // The tablet starts again from the folder that it had before the deletion on the phone.
        // That is how its own copy of Ann's data gets the chance to go.
        const PlayedGame game("anns_tablet_later", server.address, tablet.path);
    }

    // docs/accounts.md names what stays.
    const std::string person = "ann@example|Ann[^a-z]|Join my team|Early birds";
    // Each row begins with its table's name, which the prefixes rely on. "Ann[^a-z]" finds "Ann,"
    // but not a longer word such as "Announce". Of the documents, only Ann's entry among Ben's
    // visitors may stay.
    for (const std::string& row : stored.find(ann + "|" + person))
        EXPECT_TRUE(row.starts_with("commits ") || row.starts_with("receipts ") ||
                    row.starts_with("documents (FBLeaderBoardNew/LeaderBoard/LBVisitors," + ben))
            << row;
    EXPECT_EQ(findInFolder(phone.path / "players/first", ann + "|" + person), std::vector<std::string>());
    // Unlike on the phone, the id is not searched for here, only what describes the person.
    EXPECT_EQ(findInFolder(tablet.path / "players/first", person), std::vector<std::string>());
}

TEST_F(GamesOnAServer, CookOnWhileItIsAwayAndCatchUp) {
    // The game knows only the address of the first server, so the second one has to listen on the
    // same port.
    const ReservedPort port;
    Data::Map fixed = settings();
    fixed["port"] = port.number;
    auto server = std::make_unique<ServerProcess>(fixed);
    const PlayedGame game("outage", server->address);
    game.awaitLine();
    // SIGKILL cannot be caught, so the server has no chance to finish or store anything on its way
    // out.
    server->stop(SIGKILL);
    game.awaitLine();
    // The new process starts before the assignment destroys the old object. The port is free by
    // then only because stop() came earlier.
    server = std::make_unique<ServerProcess>(fixed);
}
