/*
 * Runs the operators' commands on players, teams, chats and playmate lists. A command starts its
 * work and returns an Answer at once, which later gets the number of changes, or -1 after a
 * failure; a change of one member answers with a bool. Member changes, team repairs and playmate
 * lists go through transactions, which decide from what they read, while wipes and migrations
 * collect plain writes and hand them to commit(). After the first failure the loops skip what is
 * left. The routines capture the admin itself, so it must outlive them.
 */
#include "social/operators/repairs.h"

#include <algorithm>
#include <map>
#include <set>

#include "engine/base/guard.h"
#include "records/access/save_access.h"
#include "records/documents/document_index.h"
#include "records/documents/document_paths.h"
#include "records/players/friends_records.h"
#include "records/players/lb_user_detail.h"
#include "records/teams/team_detail.h"
#include "social/operators/migration.h"
#include "social/teams/team_repair.h"

namespace vantorel {
namespace {

using Paths = FirebaseDocumentPaths;

/// Commits the writes and answers with their number, or with -1 after a failure. Many writes take several commits,
/// since a database can't lock all its documents. The command can be repeated after a failure.
Routine commit(Documents& store, Batch batch, Answer<int> done) {
    constexpr size_t MostTogether = 500;
    const auto& writes = batch.writes;
    for (size_t from = 0, to = 0; from < writes.size(); from = to) {
        // Fills one commit. The limit is checked before a write is added, so each commit takes at
        // least one and the outer loop moves on. A team begun at 499 can carry the sum past 500,
        // by at most MaxPlayersCountForTeam - 1.
        for (size_t documents = 0; to < writes.size() && documents < MostTogether; to++) {
            const bool isTeam = writes[to].document.collection() == Paths::GetLBTeamPath();
            documents += isTeam ? TeamDetail::MaxPlayersCountForTeam : 1;  // the store also frees the members
        }
        if (!co_await store.commit({{writes.begin() + ptrdiff_t(from), writes.begin() + ptrdiff_t(to)}, {}})) {
            done.give(-1);
            co_return;
        }
    }
    done.give(int(writes.size()));
}

Batch removeAll(const std::vector<Document>& documents) {
    Batch batch;
    for (const Document& document : documents) batch.remove(document.path);
    return batch;
}

/// Takes those who have deleted their save off the lists of their playmates. Earlier versions left them there, where no
/// game shows them, and each takes a place. Answers with the number of lists, or with -1 after a failure.
Routine leavePlaymates(Documents& store, Answer<int> done) {
    const auto [read, lists] = co_await store.find(Query(FriendDocuments::UserGameFriendDataBase()));
    const auto [readToo, mappings] = co_await store.find(Query(saveMappings()));  // later, so it has all who are listed
    std::set<std::string> saves;
    for (const Document& mapping : mappings) saves.insert(mapping.id());
    int count = read && readToo ? 0 : -1;
    for (const Document& list : lists) {
        const auto isGone = [&](const GameFriend& each) { return !saves.contains(each.userID); };
        const auto listed = FriendDocuments::friends(list);
        if (count < 0 || !listed || std::ranges::none_of(listed->gameFriends, isGone)) continue;
        std::set<std::string> gone;  // but not who joins from now on
        for (const GameFriend& each : listed->gameFriends)
            if (isGone(each)) gone.insert(each.userID);
        const std::vector<DocumentPath> paths{list.path};
        // The list is read again here and may have changed since the search. Only the players
        // found gone before are taken off, and the others keep their places.
        const Reply reply = co_await store.transact(paths, [&gone](const std::vector<Document>& found) {
            auto data = FriendDocuments::friends(found[0]);
            if (!data || !found[0].exists()) return Batch();
            for (const std::string& player : gone) data->removeFriend(player);
            return Batch().merge(found[0].path, FriendDocuments::fields(*data));
        });
        count = reply ? count + 1 : -1;
    }
    done.give(count);
}

Batch repairByOperator(Document team, const std::vector<Document>& players) {
    Batch batch;
    if (team.exists() && !isIndexable(team.id())) {
        batch.remove(team.path).remove(Paths::GetLBTeamChatHistoryRoot(team.id()));
        team.fields = {};  // which frees its members
    }
    // Written only if fitting() changes something, so a team in good shape adds nothing to the
    // count. It goes before the writes of repairOf, which the whole document would otherwise
    // overwrite.
    if (team.exists() && team.fields != TeamDetail::fitting(team.fields, team.id()))
        batch.set(team.path, TeamDetail::fitting(team.fields, team.id()));
    std::ranges::move(repairOf(team, players, "").writes, std::back_inserter(batch.writes));
    return batch;
}

}  // namespace

// Passes joins as well, so a player from outside becomes a member and the leader with one change.
Answer<bool> FirebaseTeamChatAdmin::changeTeamLeader(const std::string& userId, const std::string& teamId) {
    return changeMembers(userId, teamId, true, true);
}
Answer<bool> FirebaseTeamChatAdmin::addUserInTeam(const std::string& userId, const std::string& teamId) {
    return changeMembers(userId, teamId, true, false);
}
Answer<bool> FirebaseTeamChatAdmin::removeUserFromTeam(const std::string& userId, const std::string& teamId) {
    return changeMembers(userId, teamId, false, false);
}

// Changes the player's document and the team's in one transaction, so that both agree on the
// membership. The lambda decide gets them in the order of the paths below: the player at 0, the
// team at 1. A refusal is thrown before a batch is returned. With the ids 7, 8, 9 and the leader
// 7, removing 7 leaves 8, 9, a Member of 2 and the leader 8.
Answer<bool> FirebaseTeamChatAdmin::changeMembers(const std::string& userId, const std::string& teamId, bool joins,
                                                  bool leads) {
    struct Refused : std::runtime_error {
        using std::runtime_error::runtime_error;
    };
    // Captures copies, since the transaction can go on after this method has returned and its
    // references have ended.
    const auto decide = [=](const std::vector<Document>& found) {
        if (!found[0].exists() || !found[1].exists()) throw Refused("there is no such player or team");
        const LBUserDetail player(found[0].fields, userId);
        TeamDetail team(found[1].fields, teamId);
        auto ids = team.memberIds();
        // Counts only if both documents say so. A player with just one half of it can be added,
        // which writes both halves.
        const bool isMember = team.lists(userId) && player.TeamID == teamId;
        const int most = leads ? TeamDetail::MaxPlayersCountForTeam : TeamDetail::MaxPlayersCountForTeam_New;
        if (joins == isMember && !leads) throw Refused("nothing to change");
        if (joins && !isMember && int(ids.size()) >= most) throw Refused("the team is full");

        // Taken out first, so that a player who is already in the list isn't in it twice
        // afterwards.
        std::erase(ids, userId);
        if (joins) ids.push_back(userId);
        Batch batch = Batch().update(found[0].path, {{"TeamID", joins ? teamId : ""}});
        // Only a removal can empty the list. The team goes with its last member, and ids.front()
        // below has an id to return.
        if (ids.empty()) return batch.remove(found[1].path);
        FieldValues changed{{"TeamUserIDs", joinIds(ids)}, {"Member", int(ids.size())}};
        if (leads) changed.insert({"Leader", userId});
        if (!joins && team.Leader == userId) changed.insert({"Leader", ids.front()});
        // Whoever was removed or replaced keeps no rights. A leader may also be the co-leader.
        if (team.CoLeader == userId || (leads && team.CoLeader == team.Leader)) changed.insert({"CoLeader", ""});
        return batch.update(found[1].path, changed);
    };
    Answer<bool> done;
    store_.transact(lastingHost(), {Paths::GetLBUserData(userId), Paths::GetLBTeamData(teamId)}, decide,
                    [done](const Reply& reply) {
                        if (!reply) log(reply.text);
                        done.give(bool(reply));
                    });
    return done;
}

// Collects for each team the players it lists and those who name it, then repairs team by team in
// transactions. The two searches only tell which documents to ask for: the decision uses what the
// transaction reads.
Answer<int> FirebaseTeamChatAdmin::repairTeams() {
    Answer<int> done;
    run(lastingHost(), [this, done]() -> Routine {
        const auto [read, teams] = co_await store_.find(Query(Paths::GetLBTeamPath()));
        const auto [readToo, players] = co_await store_.find(Query(Paths::GetLBDataPath()));
        std::map<std::string, std::set<DocumentPath>> involved;  // the players whom each team concerns
        for (const Document& team : teams)
            for (const std::string& id : TeamDetail(team.fields, team.id()).memberIds())
                if (const DocumentPath player = Paths::GetLBUserData(id)) involved[team.id()].insert(player);
        // Such a team may have no document any more. It still gets an entry, so that its players
        // are looked at.
        for (const Document& player : players)
            if (const std::string team = LBUserDetail(player.fields, player.id()).TeamID; Paths::GetLBTeamData(team))
                involved[team].insert(player.path);
        for (const Document& team : teams) involved[team.id()];
        int count = read && readToo ? 0 : -1;
        for (auto& [id, paths] : involved) {
            std::vector<DocumentPath> joined;
            do {
                std::vector<DocumentPath> all(paths.begin(), paths.end());
                // The team comes last: decide takes the back as the team and the rest as players.
                all.push_back(Paths::GetLBTeamData(id));
                int written = 0;
                const auto decide = [&written, &joined](const std::vector<Document>& found) {
                    const std::vector<Document> known(found.begin(), found.end() - 1);
                    // Somebody may have joined since the search. Then nothing is written, the
                    // missing players are added to the paths and the transaction is repeated with
                    // them.
                    joined = unreadMembers(found.back(), known);
                    Batch batch = joined.empty() ? repairByOperator(found.back(), known) : Batch();
                    // Assigned and not added up, so that a repeated call of decide wouldn't be
                    // counted twice.
                    written = int(batch.writes.size());
                    return batch;
                };
                if (count >= 0) count = co_await store_.transact(all, decide) ? count + written : -1;
                paths.insert(joined.begin(), joined.end());
            } while (count >= 0 && !joined.empty());
        }
        done.give(count);
    });
    return done;
}

// Works in three steps: it removes mappings without a holder, then lists and maps inside the
// players' documents, then lost playmates. The order matters, as leavePlaymates takes the mappings
// that are left for the existing saves. If a step fails, the answer is -1, although earlier
// changes stay.
Answer<int> FirebaseTeamChatAdmin::deleteLostPlayers() {
    Answer<int> done;
    run(lastingHost(), [this, done]() -> Routine {
        const auto [read, mappings] = co_await store_.find(Query(saveMappings()));
        int count = read ? 0 : -1;
        for (const Document& mapping : mappings)
            if (count >= 0 && !hasHolder(mapping)) count = co_await store_.remove(mapping.path) ? count + 1 : -1;
        // A few long lists in the records of a team would keep others from reading it.
        const auto [readPlayers, players] = co_await store_.find(Query(Paths::GetLBDataPath()));
        for (const Document& player : players) {
            FieldValues lists;
            for (const auto& [field, value] : player.fields.map())
                if (value.isList() || value.isMap()) lists.emplace(field, removed());
            if (count >= 0 && !lists.empty()) count = co_await store_.update(player.path, lists) ? count + 1 : -1;
        }
        const Answer<int> left;
        leavePlaymates(store_, left);
        const int lists = co_await left;
        done.give(readPlayers && count >= 0 && lists >= 0 ? count + lists : -1);
    });
    return done;
}

Answer<int> FirebaseTeamChatAdmin::wipe(std::vector<CollectionPath> collections) {
    Answer<int> done;
    run(lastingHost(), [this, collections, done]() -> Routine {
        // Everything is read before the first removal, so a failed read leaves all documents in
        // place.
        std::vector<Document> all;
        for (const CollectionPath& collection : collections) {
            const auto [reply, found] = co_await store_.find(Query(collection));
            if (!reply) {
                done.give(-1);
                co_return;
            }
            all.insert(all.end(), found.begin(), found.end());
        }
        co_await commit(store_, removeAll(all), done);
    });
    return done;
}

Answer<int> FirebaseTeamChatAdmin::wipeChats() { return wipeWithChats({}); }
Answer<int> FirebaseTeamChatAdmin::wipeTeams() { return wipeWithChats({Paths::GetLBTeamPath()}); }

Answer<int> FirebaseTeamChatAdmin::wipeWithChats(std::vector<CollectionPath> collections) {
    Answer<int> done;
    run(lastingHost(), [this, done, collections]() mutable -> Routine {
        // Chats are found by the ids of the teams, so the teams are read before anything is
        // removed.
        const auto [reply, teams] = co_await store_.find(Query(Paths::GetLBTeamPath()));
        if (!reply) {
            done.give(-1);
            co_return;
        }
        for (const Document& team : teams) collections.push_back(Paths::GetLBTeamChatHistory(team.id()));
        done.give(co_await wipe(collections));
    });
    return done;
}

Answer<int> FirebaseTeamChatAdmin::migrate(const std::string& onlySaveId) {
    Answer<int> done;
    run(lastingHost(), [this, done, onlySaveId]() -> Routine {
        MigrationSource source;
        source.onlySaveId = onlySaveId;
        const std::pair<CollectionPath, std::vector<Document>*> collections[] = {
            {Paths::GetOldLBUser("any").collection(), &source.oldPlayers},
            {CollectionPath("UniqueIDPlatformRoot"), &source.oldMappings},
            {Paths::GetLBDataPath(), &source.players},
            {saveMappings(), &source.mappings}};
        for (const auto& [collection, documents] : collections) {
            auto [reply, found] = co_await store_.find(Query(collection));
            if (!reply) {
                done.give(-1);
                co_return;
            }
            *documents = std::move(found);
        }
        auto [reply, counter] = co_await store_.get(saveIdCounter());
        if (!reply) {
            done.give(-1);
            co_return;
        }
        source.counter = std::move(counter);
        Batch batch = migratePlayers(source);
        if (!batch.writes.empty() && batch.writes.front().document == saveIdCounter()) {
            const int64_t last = batch.writes.front().fields.at(SaveIdCounterField).data.asInt();
            // The first batch tells how many ids are needed. With a counter of 40, no higher id in
            // use and three new players, last is 43 and needed is 3. If others have raised the
            // counter to 42 meanwhile, the transaction sets 45, and the batch made again from 42
            // uses 43 to 45.
            const int64_t needed = last - lastSaveId(source.counter);
            Document now;  // new players may have drawn the same ids meanwhile
            const Reply drawn = co_await store_.transact({saveIdCounter()}, [&](const std::vector<Document>& found) {
                now = found[0];
                return Batch().set(saveIdCounter(), {{SaveIdCounterField, lastSaveId(now) + needed}});
            });
            if (!drawn) {
                done.give(-1);
                co_return;
            }
            if (now.fields != source.counter.fields) {
                source.counter = now;
                batch = migratePlayers(source);
            }
            // The transaction has written the counter already. Writing this number again could put
            // it below ids that were drawn since.
            std::erase_if(batch.writes, [](const Batch::Write& write) { return write.document == saveIdCounter(); });
        }
        co_await commit(store_, std::move(batch), done);
    });
    return done;
}

}  // namespace vantorel
