/*
 * Fills a database with a made-up community of players and teams, and lists the queries to run
 * against it. Everything about a player or team is computed from its number, so threads can
 * generate groups in any order and a query can work out which names, levels and ids were stored.
 * Documents pass from Community::documentsOf through a callback into a Copy, which streams them to
 * PostgreSQL. fillDatabase has to run before the queries of queriesOf can find these documents.
 */
#include "community.h"

#include <libpq-fe.h>

#include <algorithm>
#include <atomic>
#include <memory>
#include <stdexcept>
#include <thread>

#include "core/time/time_rules.h"
#include "records/access/save_access.h"
#include "records/documents/credentials.h"
#include "records/documents/document_index.h"
#include "records/documents/document_paths.h"
#include "records/players/friends_records.h"
#include "records/players/lb_user_detail.h"
#include "records/players/won_for_teams.h"
#include "records/teams/team_detail.h"
#include "server/database.h"
#include "server/server_store.h"
#include "social/data/api_handler.h"

using namespace vantorel;
using Paths = FirebaseDocumentPaths;

namespace {

/// Returns a number below `end` that looks random, but is always the same for the player.
int scatter(int player, int end) { return int(uint32_t(player) * 2654435761u >> 8) % end; }

// The best players all share one country, and a third of the others live in the second one.
// documentsOf also passes team numbers, so a team's country does not depend on its members.
std::string countryOf(int player) { return player <= Community::Best || player % 3 ? "India" : "Japan"; }

/// Writes the documents in the format of COPY.
class Copy {
public:
    // Starts the COPY at once, and from then on the connection accepts nothing but rows until
    // finish(). A failed connection needs no check of its own: PQexec then returns null, whose
    // status counts as an error.
    explicit Copy(const std::string& connection) : connection_(PQconnectdb(connection.c_str()), PQfinish) {
        const Rows started(
            PQexec(connection_.get(), "COPY documents (collection, id, version, keys, body) FROM STDIN"));
        check(PQresultStatus(started.get()) == PGRES_COPY_IN);
    }
    // The values must come in the order of the columns named in the COPY command. A tab ends a
    // column and a newline ends the row. Rows gather in text_ until there are more than 100,000
    // bytes, which saves a call for each row.
    void add(const Document& document) {
        addValue(document.path.collection().text(), '\t');
        addValue(document.id(), '\t');
        addValue("1", '\t');
        addValue(Data(indexedFields(document)).toJson(), '\t');
        addValue(document.fields.toJson(), '\n');
        if (text_.size() > 100'000) send();
    }
    // Has to be called after the last add(). Without it, the rest of text_ is never sent, and
    // PostgreSQL drops all rows of a COPY whose connection closes early. Errors in the rows, such
    // as a broken constraint, may show up only in the final result, so that is checked too.
    void finish() {
        send();
        check(PQputCopyEnd(connection_.get(), nullptr) == 1);
        const Rows done(PQgetResult(connection_.get()));
        check(PQresultStatus(done.get()) == PGRES_COMMAND_OK);
    }

private:
    // COPY treats a backslash as an escape, so it is doubled: the JSON text \n is sent as \\n and
    // stored as \n again. Tabs and newlines are not escaped here, so a value must not contain raw
    // ones.
    void addValue(std::string_view value, char end) {
        for (const char c : value) {
            if (c == '\\') text_ += '\\';
            text_ += c;
        }
        text_ += end;
    }
    void send() {
        // On a blocking connection, 1 means that the data was taken over, so the buffer can be
        // reused. Sending an empty text is harmless, as when finish() follows directly on a full
        // batch.
        check(PQputCopyData(connection_.get(), text_.data(), int(text_.size())) == 1);
        text_.clear();
    }
    void check(bool succeeded) const {
        if (!succeeded) throw std::runtime_error(PQerrorMessage(connection_.get()));
    }

    // Owned by this object alone, so each Copy is a session of its own and closes it even if the
    // constructor throws.
    const std::unique_ptr<PGconn, decltype(&PQfinish)> connection_;
    std::string text_;
};

}  // namespace

// The players of a group form a ring, and each devoted one befriends the two neighbours on either
// side. With 10 members, player 1 gets 2, 3, 9 and 10. Friendship is mutual as long as the devoted
// players fill whole groups, and Members must be at least 5 for four different friends.
std::vector<int> Community::friendsOf(int player) const {
    if (player > devoted) return {};
    // Player numbers start at 1, hence the shift before and after the division.
    const int first = (player - 1) / Members * Members + 1;
    std::vector<int> friends;
    // The last two distances are steps back by 2 and 1, written as positive numbers so that the
    // remainder can't become negative.
    for (const int distance : {1, 2, Members - 2, Members - 1})
        friends.push_back(first + (player - first + distance) % Members);
    return friends;
}
// The smaller number comes first, so both friends arrive at the same document: 7 and 3 give "3-7",
// just like 3 and 7.
DocumentPath Community::privateChat(int player, int friendId) {
    const auto [first, second] = std::minmax(player, friendId);
    return FriendDocuments::UserGameFriendshipDataBase() / (std::to_string(first) + "-" + std::to_string(second));
}

// The others reach levels 1 to 800, so the best players are ahead of everybody else.
int Community::levelOf(int player) { return player <= Best ? 820 : 1 + scatter(player, 800); }

// Groups count from 0 and teams from 1, with 0 for a group that has no team. Such a group still
// gets its players, but no team chat and no team document.
void Community::documentsOf(int group, const Add& add) const {
    const int team = group < teams() ? group + 1 : 0;
    std::vector<std::string> members;
    int score = 0;
    // Reused for the whole group, so a field that differs between players must be set in each
    // round of the loop.
    LBUserDetail player;
    for (int number = group * Members + 1; number <= std::min(players, (group + 1) * Members); number++) {
        player.ID = std::to_string(number);
        player.DisplayName = "Player " + player.ID;
        player.ReachLevel = levelOf(number);
        player.ReachTruck = 1 + player.ReachLevel / 40;
        player.Country = countryOf(number);
        player.TeamID = team ? teamId(team) : "";
        player.AvtarPic = 1 + number % 20;
        player.Slogan = "One more level before bed.";
        // The best were active today and the others within the last 20 days, so the rankings by
        // day and week have to filter by date.
        const int daysAgo = number <= Best ? 0 : scatter(number, 20);
        player.DailyLeaderBoardDate = player.WeeklyLeaderBoardDate = (today - Span::days(daysAgo)).ticks;
        // Above the 0 to 49 points of the others, so the best also lead these rankings.
        player.DailyLeaderBoardScore = number <= Best ? 60 : scatter(number, 50);
        player.WeeklyLeaderBoardScore = player.DailyLeaderBoardScore * 3;
        members.push_back(player.ID);
        score += player.ReachLevel;
        add(Paths::GetLBUserData(player.ID), player.ToDictionary());
        add(saveMappings() / player.ID, {{MappingDeviceField, deviceIdOf(deviceKey(number))}});
        addVisitors(number, add);
        addPrivateChats(number, add);
        if (!team) continue;
        Data::Map messages{{"1766000000", "ChatType:Who has a life for me?"}};
        // Starts at 1 because the first message is already there. The key grows with i, since
        // emplace would ignore a repeated one.
        for (int i = 1; i < (number <= devoted ? TeamMessages : 2); i++)
            messages.emplace(std::to_string(1'766'000'000 + i * 100), "ChatType:Thank you all!");
        add(Paths::GetChatUserDoc(player.TeamID, player.ID), messages);
    }
    if (!team) return;
    TeamDetail detail;
    detail.TeamID = teamId(team);
    detail.TeamName = "Team " + detail.TeamID;
    detail.TeamDESC = "We cook, we laugh, we share lives.";
    // Needs a group with at least one player, whose lowest number becomes the leader.
    detail.Leader = members.front();
    detail.TeamUserIDs = joinIds(members);
    detail.Member = int(members.size());
    detail.TeamScore = score;
    detail.TrmScore = scatter(team, 500);
    detail.RequiredLevel = 1 + scatter(team, 300);
    detail.Country = countryOf(team);
    add(Paths::GetLBTeamData(detail.TeamID), detail.ToDictionary());
}

// The visitors are the players with the highest numbers, counted downwards. A quarter of the
// community is the limit: of 1000 players, at most those from 1000 down to 751 visit anyone.
void Community::addVisitors(int player, const Add& add) const {
    Data::Map visitors;
    for (int i = 0; i < std::min(players / 4, player <= Best ? VisitorsOfBest : player <= devoted ? Visitors : 0); i++)
        visitors.emplace(std::to_string(players - i), true);
    if (!visitors.empty()) add(Paths::getLBVisitors(std::to_string(player)), visitors);
}

void Community::addPrivateChats(int player, const Add& add) const {
    UserGameFriendsData friends;
    for (const int other : friendsOf(player)) {
        const DocumentPath path = privateChat(player, other);
        friends.gameFriends.push_back({std::to_string(other), path.id()});
        // Both friends list the chat, but only the one with the lower number writes it, so it is
        // added once.
        if (other < player) continue;
        GameFriendshipData chat{path.id(), {std::to_string(player), std::to_string(other)}, 1'766'000'000, {}, {0, 0}};
        // Fills the chat to its greatest length, with the two friends taking turns.
        for (size_t i = 0; i < GameFriendshipData::LongestChat; i++)
            chat.gameFriendChatDatas.push_back({chat.friendIds[i % 2], int64_t(1'766'000'000 + i),
                                                int(MessageType::ChatType), "Well played, friend!"});
        add(path, {{FriendDocuments::DocumentGameFriendShipData, toJson(chat)}});
    }
    if (!friends.gameFriends.empty())
        add(FriendDocuments::UserGameFriendDataBase() / std::to_string(player),
            {{FriendDocuments::DocumentGameFriendsData, toJson(friends)}});
}

// The store is opened first, then the indexes are dropped, the rows copied and the table vacuumed.
// Opening the store again at the end brings the indexes back. If a copy fails, the function throws
// before that last step, and rows of copies that had finished stay in the table.
void fillDatabase(const std::string& connection, const Community& community) {
    openServerStore({.database = connection});
    Database database(connection);
    // Indexes are built faster at once than row by row. The next start of a server creates those that are missing.
    database.runScript(
        "DO $$ DECLARE name text; BEGIN"
        " FOR name IN SELECT indexname FROM pg_indexes WHERE indexname LIKE 'by\\_%' LOOP"
        " EXECUTE 'DROP INDEX ' || name; END LOOP; END $$");
    std::atomic<int> next = 0;
    // One slot for each thread, so they need no lock. The vector must not grow while they hold
    // references to its strings. hardware_concurrency() may return 0, hence the minimum of 1.
    std::vector<std::string> failures(std::max(1u, std::thread::hardware_concurrency()));
    {
        // The threads join at the end of this block, so the failures are complete when they are
        // read below.
        std::vector<std::jthread> threads;
        for (std::string& failure : failures)
            threads.emplace_back([&] {
                // An exception that left the thread would end the whole program.
                try {
                    Copy copy(connection);
                    constexpr int Together = 100;
                    // Each thread claims 100 groups at a time. The addition returns the new value,
                    // so the first claim yields 100 and stands for groups 0 to 99. The last batch
                    // is cut off at the number of groups.
                    for (int from = next += Together; from - Together < community.groups(); from = next += Together)
                        for (int group = from - Together; group < std::min(from, community.groups()); group++)
                            community.documentsOf(group, [&](const DocumentPath& path, const Data::Map& fields) {
                                copy.add({path, fields, 1});
                            });
                    copy.finish();
                } catch (const std::exception& error) {
                    failure = error.what();
                }
            });
    }
    for (const std::string& failure : failures)
        if (!failure.empty()) throw std::runtime_error(failure);
    // Sets the counter to the number of the last player, once all copies have succeeded.
    Copy counter(connection);
    counter.add({saveIdCounter(), Data::Map{{SaveIdCounterField, community.players}}, 1});
    counter.finish();
    database.runScript("SET maintenance_work_mem = '1GB'");
    // VACUUM can't run inside a transaction, and statements sent together form one, so it gets a
    // script of its own. ANALYZE gives the query planner statistics about the new rows.
    database.runScript("VACUUM ANALYZE documents");
    openServerStore({.database = connection});
}

std::vector<GameQuery> queriesOf(const Community& community, int player) {
    // A player without a team asks about team 1, so that the team queries still have a subject.
    const std::string id = std::to_string(player), team = community.teamId(std::max(1, community.teamOf(player)));
    const std::string country = countryOf(player);
    const Query players(Paths::GetLBDataPath()), teams(Paths::GetLBTeamPath()), saves(saveMappings());
    std::vector<GameQuery> all;
    // Adds a ranking twice, for everyone and for the player's country. The filter goes on a copy,
    // which leaves the first query as it was.
    const auto addRanks = [&](const std::string& name, const Query& query) {
        all.push_back({name, query, true});
        all.push_back({name + " of the country", Query(query).equal("Country", country), true});
    };
    // The start itself counts, as the comparison is with one tick less, but the end does not.
    // `period` is the prefix of the field names, so "Daily" reads DailyLeaderBoardDate and
    // DailyLeaderBoardScore.
    const auto bestSince = [&](Date start, Span length, const std::string& period) {
        return Query(players)
            .greater(period + "LeaderBoardDate", start.ticks - 1)
            .less(period + "LeaderBoardDate", (start + length).ticks)
            .orderByDescending(period + "LeaderBoardScore")
            .limit(APIHandler::LeaderBoardUsersCount);
    };
    addRanks("best players", Query(players).orderByDescending("ReachLevel").limit(APIHandler::LeaderBoardUsersCount));
    addRanks("best players of the week", bestSince(startOfWeek(community.today), Span::days(7), "Weekly"));
    addRanks("best players of the day", bestSince(community.today, Span::days(1), "Daily"));
    const Query best = Query(teams).orderByDescending("TeamScore").limit(APIHandler::LeaderBoardTeamCount);
    addRanks("best teams", best);
    // The bound is exclusive, so 1 is added: a player at level 820 also sees teams that require
    // exactly 820.
    all.push_back({"teams to join",
                   Query(best)
                       .less("RequiredLevel", Community::levelOf(player) + 1)
                       .less("Member", TeamDetail::MaxPlayersCountForTeam_New),
                   true});
    all.push_back({"opponents in a tournament",
                   Query(teams).orderByDescending("TrmScore").limit(APIHandler::LeaderBoardTeamCount), true});
    all.push_back({"members of a team", Query(players).equal("TeamID", team), true});
    all.push_back({"chat of a team", Query(Paths::GetLBTeamChatHistory(team)), true});
    all.push_back({"own player", Query(Paths::GetLBUserData(id)), true});
    all.push_back({"own team", Query(Paths::GetLBTeamData(team)), true});
    all.push_back({"friends", Query(FriendDocuments::UserGameFriendDataBase() / id), true});
    // Adds eight queries for the four friends of a devoted player, and none for other players.
    for (const int friendId : community.friendsOf(player)) {
        all.push_back({"a friend", Query(Paths::GetLBUserData(std::to_string(friendId))), true});
        all.push_back({"a private chat", Query(Community::privateChat(player, friendId)), true});
    }
    all.push_back({"lives", Query(Paths::GetLBLifeUserData(id)), true});

    for (const TeamEventFields& event : TeamEventScores)
        all.push_back({"former members of a team",
                       Query(players).equal(event.lastTeam, WonForTeam::nameOf(team, community.today)).limit(200),
                       false});
    // This name and the team's below must be built just as in documentsOf, or the searches would
    // find nothing.
    all.push_back({"player by name", Query(players).equal("DisplayName", "Player " + id), false});
    all.push_back({"team by name", Query(teams).equal("TeamName", "Team " + team), false});
    all.push_back(
        {"save of a device", Query(saves).equal(MappingDeviceField, deviceIdOf(Community::deviceKey(player))), false});
    // The generated mappings hold a device but no account, so these searches match none of them.
    for (const char* platform : {"Google", "Apple", "Facebook"})
        all.push_back({"save of an account", Query(saves).contains(platform, Community::Account), false});
    all.push_back({"documents of a save", Query(saveDocuments(id)), false});
    all.push_back({"inbox", Query(Paths::GetInboxCollection()), false});
    return all;
}
