/*
 * Lets a test script play other players against the store on this device. A command looks up its
 * names among the loaded players and teams, then starts a routine that reads the documents it
 * needs through the operator's client and commits a batch or a merge. The commands leave this
 * device's own data alone, so a script sees their effect only when the listeners have delivered
 * it. Arguments are checked before the routine starts, so a wrong name fails the command at once,
 * while an unreadable document fails the routine later.
 */
#include "social/script_commands.h"

#include "accounts/identity/identity.h"
#include "connection/cloud.h"
#include "core/service.h"
#include "engine/script/script.h"
#include "records/documents/document_paths.h"
#include "records/teams/team_detail.h"
#include "social/data/all_teams.h"
#include "social/data/all_users.h"
#include "social/data/current_user.h"
#include "social/data/document_changes.h"
#include "social/data/user_manager.h"
#include "social/friends/game_friends_manager.h"

namespace vantorel {
namespace {

/// A client with which other players change the store. This device receives that through its listeners.
std::shared_ptr<Documents> otherDevice() {
    // The commands call this while they build the routine's captures, so without such a client
    // they fail before anything is read or written.
    if (std::shared_ptr<Documents> client = service<CloudBackEnd>().operatorClient()) return client;
    throw ScriptError("only the store on this device can play other players");
}

Player playerNamed(const Arguments& arguments) {
    const std::string& name = arguments.at(1, "a player's name");
    // The name must match exactly, and the first match wins if two loaded players share it.
    for (const Player& player : AllUsers::Users().all())
        if (player->DisplayName == name) return player;
    throw ScriptError("no player called '" + name + "' is loaded");
}

// Only a playmate can write, because the friendship's ID in the friend's entry is what leads to
// the chat document. The whole chat is read, extended by one message and written back.
void sendMessage(const Arguments& arguments) {
    const Player sender = playerNamed(arguments);
    const GameFriend* const entry = state<GameFriendsManager>().userGameFriendsData.friendOf(sender->ID);
    if (!entry) throw ScriptError("'" + sender->DisplayName + "' is no playmate");
    const auto path = FriendDocuments::UserGameFriendshipDataBase() / entry->friendshipUniqueID;
    run(lastingHost(), [store = otherDevice(), path, sender, text = arguments.at(2, "a message")]() -> Routine {
        const auto [reply, document] = co_await store->get(path);
        auto chat = FriendDocuments::friendship(document);
        if (!chat) throw ScriptError("the chat can't be read");
        chat->add({sender->ID, UserManager::unixNow(), int(MessageType::ChatType), text});
        co_await store->commit(Batch().update(path, FriendDocuments::fields(*chat)));
    });
}

// A request stands in the documents of both players, so the same pair of sender and receiver is
// added to each list. Both changes go into one batch after both lists have been read. If either
// can't be read, the routine ends before the commit and neither player's list changes.
void sendRequest(const Arguments& arguments) {
    const std::string sender = playerNamed(arguments)->ID, me = Identity::saveId();
    run(lastingHost(), [store = otherDevice(), sender, me]() -> Routine {
        Batch batch;
        for (const std::string& id : {sender, me}) {
            const auto path = FriendDocuments::UserGameFriendDataBase() / id;
            auto friends = FriendDocuments::friends((co_await store->get(path)).value);
            if (!friends) throw ScriptError("the friends of player " + id + " can't be read");
            friends->gameFriendRequests.push_back({sender, me, UserManager::unixNow()});
            batch.merge(path, FriendDocuments::fields(*friends));
        }
        co_await store->commit(batch);
    });
}

void postToTeam(const Arguments& arguments) {
    const Player sender = playerNamed(arguments);
    const auto type = enumOf<MessageType>(arguments.at(2, "a type of message"));
    if (!type) throw ScriptError("there is no such type of message");
    // The document belongs to one sender in one team. The team is that of this device's player,
    // whatever team the sender is in.
    const auto path = FirebaseDocumentPaths::GetChatUserDoc(CurrentUser::User()->TeamID, sender->ID);
    run(lastingHost(), [store = otherDevice(), path, type, text = arguments.at(3, "a message")]() -> Routine {
        const auto [reply, document] = co_await store->get(path);
        // The field's name is the message's time in seconds, so each message of this sender needs
        // a second of its own. The value is the type, a colon and the text, such as
        // ChatType:hello.
        const std::string field = std::to_string(freeSecond(document, UserManager::unixNow()));
        co_await store->merge(path, {{field, nameOf(*type) + ":" + text}});
    });
}

// Players are searched before teams, so a player hides a team of the same name.
DocumentPath recordNamed(const Arguments& arguments) {
    const std::string& name = arguments.at(1, "the name of a player or a team");
    for (const Player& player : AllUsers::Users().all())
        if (player->DisplayName == name) return FirebaseDocumentPaths::GetLBUserData(player->ID);
    for (const Team& team : AllTeams::Teams().all())
        if (team->TeamName == name) return FirebaseDocumentPaths::GetLBTeamData(team->TeamID);
    throw ScriptError("no player or team called '" + name + "' is loaded");
}

/// Writes what a changed game could write. The listeners bring it to this device.
void changeRecord(const Arguments& arguments) {
    const DocumentPath path = recordNamed(arguments);
    const std::string &field = arguments.at(2, "a field"), &text = arguments.at(3, "a value");
    // A value that reads as a whole number is stored as a number and anything else as text: 250
    // becomes a number, Blue stays text.
    const auto number = numberIn<int64_t>(text);
    run(lastingHost(), [store = otherDevice(), path, field, value = number ? Data(*number) : Data(text)]() -> Routine {
        co_await store->commit(Batch().update(path, {{field, value}}));
    });
}

void deleteRecord(const Arguments& arguments) {
    run(lastingHost(), [store = otherDevice(), path = recordNamed(arguments)]() -> Routine {
        co_await store->commit(Batch().remove(path));
    });
}

/// Does what a leader's device does, and that of another team's leader.
void removeFromTeam(const Arguments& arguments) {
    const std::string me = Identity::saveId(), id = CurrentUser::User()->TeamID;
    if (id.empty()) throw ScriptError("the player is in no team");
    // Without an argument the path stays empty, which later means that the player joins no other
    // team.
    const DocumentPath next = arguments.all.size() > 1 ? recordNamed(arguments) : DocumentPath();
    run(lastingHost(), [store = otherDevice(), me, id, next]() -> Routine {
        Batch batch;
        // Writes the list of members and their count together so that they agree: three IDs give a
        // Member of 3. It only fills the batch, and nothing reaches the store before the commit.
        const auto write = [&](const Document& team, std::vector<std::string> ids) {
            batch.update(team.path, {{"TeamUserIDs", joinIds(ids)}, {"Member", int(ids.size())}});
        };
        const auto [reply, document] = co_await store->get(FirebaseDocumentPaths::GetLBTeamData(id));
        const TeamDetail team(document.fields, id);
        std::vector<std::string> ids = team.memberIds();
        std::erase(ids, me);
        write(document, ids);
        if (next) {
            const Document other = (co_await store->get(next)).value;
            ids = TeamDetail::memberIdsIn(other.fields);
            ids.push_back(me);
            write(other, ids);
        }
        // The player's record names the new team, or none, and keeps the old team's ID and name as
        // a note of the removal, such as t7:Owls. It shares the batch with the lists of members,
        // so the record and the lists change together.
        batch.update(FirebaseDocumentPaths::GetLBUserData(me),
                     {{"TeamID", next ? next.id() : ""}, {"IsUserRemovedBytheLeader", id + ":" + team.TeamName}});
        co_await store->commit(batch);
    });
}

}  // namespace

// The words after a command's name stand in the order in which its function reads them, from index
// 1 on. Change both together.
void addSocialCommands() {
    auto& commands = state<ScriptCommands>();
    commands.add("playmate_writes NAME TEXT", "Sends a private message from a playmate on another device.",
                 sendMessage);
    commands.add("team_mate_posts NAME TYPE TEXT", "Posts a message to the team's chat from another device.",
                 postToTeam);
    commands.add("player_asks NAME", "Sends a friend request from a loaded player on another device.", sendRequest);
    commands.add("change_record NAME FIELD VALUE",
                 "Changes a field of a loaded player or team to any value, as a dishonest player may.", changeRecord);
    commands.add("delete_record NAME", "Deletes a loaded player or team.", deleteRecord);
    commands.add("team_removes_player [TEAM]",
                 "Lets the leader remove the player from the team, on another device. The leader of a loaded team can "
                 "let the player in at once.",
                 removeFromTeam);
}

}  // namespace vantorel
