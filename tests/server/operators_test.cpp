/*
 * Runs the server program and the community tool as an operator would, through a shell, against a
 * new Postgres database, and compares what they print and which rows remain. Opening the server's
 * store comes first in each test, because the GRANT and INSERT statements need its tables. The
 * helper joins normal output and errors and adds "failed" for a bad exit, so one comparison checks
 * both the text and the status. An empty result thus means success without a word.
 */
#include <gtest/gtest.h>

#include <cstdio>
#include <filesystem>

#include "records/documents/document_paths.h"
#include "server/database.h"
#include "server/server_store.h"
#include "support/postgres.h"

using namespace vantorel;

namespace {

/// Runs a shell command in the build folder. Returns its output, or "failed" after it.
std::string run(const std::string& command) {
    // The link leads to this test's own binary, so the programs are found next to it wherever the
    // test was started.
    const std::filesystem::path build = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    FILE* const output = popen(("cd '" + build.string() + "' && " + command + " 2>&1").c_str(), "r");
    std::string text;
    // An int, so that the end can be told from a byte of 255. All output is read before pclose, or
    // a program with much to say would block on a full pipe.
    for (int c; (c = std::fgetc(output)) != EOF;) text += char(c);
    // A pipeline has the status of its last command, so in "echo ... | server" it is the server's
    // that counts.
    return pclose(output) == 0 ? text : text + "failed";
}

}  // namespace

TEST(OperatorPrograms, ChangeAServersDocumentsWithTheirOwnRights) {
    const Postgres postgres;
    openServerStore({.database = postgres.connection});
    // This role may change rows but owns no table, so a program that tried to alter the tables
    // would fail here.
    Database(postgres.connection)
        .runScript(
            "CREATE ROLE clerk LOGIN; GRANT SELECT, INSERT, UPDATE, DELETE ON documents, commits, receipts TO clerk");
    // A folder as the host makes the Postgres library connect through the socket in it.
    const std::string uri = "postgresql://clerk@/postgres?host=" + postgres.folder().string();
    const std::string server = "./vantorel-server '--database=" + uri + "' ";

    EXPECT_EQ(run("echo '{\"version\": 7, \"text\": \"雪\"}' | " + server + "--set RemoteConfiguration/Values"), "");
    EXPECT_EQ(run(server + "--get RemoteConfiguration/Values"), "{\n  \"text\": \"雪\",\n  \"version\": 7\n}\n");
    // A player's text could otherwise change what the terminal shows.
    const std::string odd = "\u009B31m\u202E \u2028\x7F\\\u2066", json = Data(Data::Map{{"text", odd}}).toJson();
    // Some shells' echo would interpret the backslashes in the JSON; printf %s passes them on as
    // they are.
    EXPECT_EQ(run("printf %s '" + json + "' | " + server + "--set RemoteConfiguration/Odd"), "");
    const std::string shown = run(server + "--get RemoteConfiguration/Odd");
    // The raw string holds the escapes as they are printed. Letters such as the snow above stay
    // readable, while control and direction characters are spelled out.
    EXPECT_EQ(shown, R"({
  "text": "\u009b31m\u202e \u2028\u007f\\\u2066"
}
)");
    // The escapes are valid JSON, so the output can be read back without loss.
    EXPECT_EQ(Data::fromJson(shown)["text"], odd);
    // Error messages must escape such characters too, as they repeat the id.
    EXPECT_EQ(run(server + "--get 'RemoteConfiguration/\u009B'"),
              "vantorel-server: there is no RemoteConfiguration/\\u009b\nfailed");
    EXPECT_EQ(run(server + "--remove RemoteConfiguration/Values"), "");
    EXPECT_EQ(run(server + "--get RemoteConfiguration/Values"),
              "vantorel-server: there is no RemoteConfiguration/Values\nfailed");
    // This is valid JSON, but a document has to be a map.
    EXPECT_EQ(run("echo 5 | " + server + "--set RemoteConfiguration/Values"),
              "vantorel-server: expected a map, found 5\nfailed");

    const std::string community = "tools/community '" + uri + "' ";
    EXPECT_EQ(run(community + "write Android 'Thank you!\u202E' Coin 50"), "");
    // Each line starts with the letter's id, which ends at the first space.
    const std::string letters = run(community + "letters"), letter = letters.substr(0, letters.find(' '));
    EXPECT_EQ(letters, letter + " Android, claimed by 0: Thank you!\\u202e\n");
    // Two players claim the letter, which raises its count from 0 to 2. Their other claim adds no
    // line to the list.
    for (const std::string player : {"ann", "ben"})
        EXPECT_EQ(run("echo '{\"" + letter + "\": true, \"older\": true}' | " + server + "--set " +
                      FirebaseDocumentPaths::getInboxClaims(player).text()),
                  "");
    EXPECT_EQ(run(community + "letters"), letter + " Android, claimed by 2: Thank you!\\u202e\n");
    // A database whose servers are older than this program.
    Database(postgres.connection).runScript("ALTER TABLE documents DROP COLUMN creator");
    EXPECT_EQ(run(community + "write Android 'Welcome!' Coin 50"), "");
    EXPECT_NE(run("tools/community 'postgresql://stranger@/postgres?host=" + postgres.folder().string() + "' letters")
                  .find("\"stranger\" does not exist"),
              std::string::npos);
}

/// The database has no room for the locks of all members and teams at once.
TEST(OperatorPrograms, WipeAllTeamsOrPlayers) {
    using Paths = FirebaseDocumentPaths;
    // Each wipe gets a full database of its own, so the first can't empty what the second should
    // find.
    for (const std::string what : {"teams", "players"}) {
        const Postgres postgres;
        openServerStore({.database = postgres.connection});
        Database database(postgres.connection);
        // Player 1 is in team 2 and player 500 in team 1, which gives 500 teams of 30 members.
        // Both inserts use the same formula, so teams and players agree about who belongs where.
        database.runScript("INSERT INTO documents SELECT " + sqlText(Paths::GetLBTeamPath().text()) +
                           ", team, 1, '{}', json_build_object('TeamUserIDs', (SELECT string_agg(player::text, ',')"
                           " FROM generate_series(1, 15000) AS players (player) WHERE player % 500 + 1 = team))"
                           " FROM generate_series(1, 500) AS teams (team);"
                           "INSERT INTO documents SELECT " +
                           sqlText(Paths::GetLBDataPath().text()) +
                           ", player, 1, jsonb_build_object('TeamID', team), json_build_object('TeamID', team)"
                           " FROM generate_series(1, 15000) AS players (player),"
                           " LATERAL (SELECT (player % 500 + 1)::text AS team) AS teams");
        const std::string wipe =
            "tools/community 'postgresql://vantorel@/postgres?host=" + postgres.folder().string() + "' wipe " + what;
        EXPECT_NE(
            run("echo yes | " + wipe).find((what == "teams" ? "500" : "15000") + std::string(" documents changed")),
            std::string::npos)
            << what;
        const auto count = [&](const CollectionPath& path) {
            // Selects no columns: the rows come back empty, and their number is all that is
            // needed.
            return database.run({"SELECT FROM documents WHERE collection = $1", {std::string(path.text())}}).size();
        };
        EXPECT_EQ(count(Paths::GetLBTeamPath()), what == "teams" ? 0 : 500) << "a migration may bring the players back";
        EXPECT_EQ(count(Paths::GetLBDataPath()), what == "teams" ? 15'000 : 0);
        // Wiping the teams must leave each player with an empty team. A missing key wouldn't
        // count, as it gives NULL, which isn't equal to ''.
        EXPECT_EQ(database.run({"SELECT FROM documents WHERE keys->>'TeamID' = ''", {}}).size(),
                  what == "teams" ? 15'000 : 0);
    }
}
