// What a store deletes with the mapping document of a save.
//
// Only the mapping gives the right to delete what a player has stored. So all of it goes in the commit after which
// nobody holds the mapping: the last one of "Delete my data", and the one that unbinds a device from its guest's save,
// because the player has signed in to another. What the player's other devices have written in the meantime goes, too.
//
// docs/accounts.md lists what stays.
#include <algorithm>
#include <iterator>
#include <set>

#include "records/access/save_access.h"
#include "records/access/social_rules.h"
#include "records/documents/document_cascade.h"
#include "records/documents/document_paths.h"
#include "records/players/friends_records.h"

namespace vantorel {
namespace {

using Paths = FirebaseDocumentPaths;

Document deleted(const DocumentPath& path) { return {path, {}, 0}; }
DocumentPath friendsOf(const std::string& player) { return FriendDocuments::UserGameFriendDataBase() / player; }

/// Takes a player out of the lists of those who are no longer in the own one, and ends the private chats. Games do so
/// first, but those of earlier versions don't when the account ends, guests may not, and others can prevent it.
void leaveFriends(const Document& before, const Document& after, const DocumentLookup& committed,
                  StoredDocuments& stored, std::vector<Document>& changed) {
    const std::string& player = before.id();
    auto mine = FriendDocuments::friends(before).value_or(UserGameFriendsData());
    const auto left = FriendDocuments::friends(after).value_or(UserGameFriendsData());
    std::erase_if(mine.gameFriends, [&](const GameFriend& each) { return left.friendOf(each.userID); });
    std::erase_if(mine.gameFriendRequests, [&](const GameFriendRequest& each) { return left.hasRequest(each); });
    const auto chatWith = [](const GameFriend& each) {
        return FriendDocuments::UserGameFriendshipDataBase() / each.friendshipUniqueID;
    };
    std::set<std::string> known;
    std::set<DocumentPath> read;  // at once, because earlier versions let strangers add hundreds of requests
    for (const GameFriendRequest& request : mine.gameFriendRequests)
        known.insert(request.sentFromUser == player ? request.sentToUser : request.sentFromUser);
    for (const GameFriend& each : mine.gameFriends) {
        known.insert(each.userID);
        read.insert(chatWith(each));
    }
    for (const std::string& other : known) read.insert(friendsOf(other));
    stored.readTogether(std::move(read));

    for (const GameFriend& each : mine.gameFriends) {
        const DocumentPath path = chatWith(each);
        const auto chat = path ? FriendDocuments::friendship(committed(path)) : std::nullopt;
        if (chat && chat->hasFriend(player) && chat->hasFriend(each.userID)) changed.push_back(deleted(path));
    }
    known.erase(player);
    for (const std::string& other : known) {
        if (!friendsOf(other)) continue;
        Document list = committed(friendsOf(other));
        auto theirs = FriendDocuments::friends(list);
        if (!list.exists() || !theirs) continue;
        const std::string old = toJson(*theirs);
        for (const GameFriendRequest& request : {GameFriendRequest{player, other}, GameFriendRequest{other, player}})
            if (!left.hasRequest(request)) theirs->removeRequest(request);
        if (!left.friendOf(other)) theirs->removeFriend(player);
        if (toJson(*theirs) == old) continue;
        list.fields[FriendDocuments::DocumentGameFriendsData] = toJson(*theirs);
        changed.push_back(std::move(list));
    }
}

std::vector<Document> deletePlayer(const DocumentCascade::Change& mapping, const DocumentLookup& committed,
                                   StoredDocuments& stored) {
    if (!mapping.before.exists() || hasHolder(mapping.after)) return {};
    if (mapping.isByOperator && hasHolder(mapping.before)) return {};  // who may want to give the save to others
    const std::string& player = mapping.before.id();
    std::vector<Document> changed;
    leaveFriends(committed(friendsOf(player)), deleted(friendsOf(player)), committed, stored, changed);
    for (const DocumentPath& path :
         {mapping.before.path, friendsOf(player), Paths::GetLBUserData(player), Paths::getLBVisitors(player),
          Paths::getPayingMessages(player), Paths::GetLBLifeUserData(player), Paths::getInboxClaims(player)})
        changed.push_back(deleted(path));
    stored.scan(saveDocuments(player), [&](const StoredDocument& document) {
        changed.push_back(deleted(document->path));
        return true;
    });
    for (const DocumentPath& messages : stored.readGroup("Messages", player)) changed.push_back(deleted(messages));
    std::set<DocumentPath> paths;
    for (const Document& document : changed) paths.insert(document.path);
    stored.readTogether(std::move(paths));
    if (committed(Paths::GetSpinJackpotUserRoot())["UserId"] == player)
        changed.push_back(deleted(Paths::GetSpinJackpotUserRoot()));
    if (const Data& device = mapping.before[MappingDeviceField]; device.isText())
        if (const DocumentPath time = CollectionPath("TestTime") / device.text()) changed.push_back(deleted(time));
    return changed;
}

const DocumentCascade players(saveMappings(), deletePlayer);

/// Others may have answered what all see, or still want to claim a gift. But nothing stands above a founder's notice.
bool mustStay(const Data& text) {
    const auto message = StoredMessage::read(text);
    if (!message || message->type == MessageType::RequestToJoinTeamType) return false;
    return isTalk(message->type) || message->type == MessageType::CookPassType ||
           (storedNoticeOf(message->type) && message->type != MessageType::StartNewTeamType);
}

/// Games show nobody without a record, or with an empty one. So a playmate who deleted only that could not be removed
/// any more, and nobody would see whose words fill a team's chat. An answer to hidden words would seem to belong to the
/// question above them. And strangers could read a public team's chat without a trace. So whoever has joined the
/// team or said something there keeps the messages and a record that games show, whatever it was before, until the
/// account ends.
std::vector<Document> deleteWithRecord(const DocumentCascade::Change& record, const DocumentLookup& committed,
                                       StoredDocuments& stored) {
    std::vector<Document> changed, messages;
    if (record.isByOperator || isShown(record.after)) return changed;
    const std::string& player = record.before.id();
    if (const DocumentPath list = friendsOf(player); committed(list).exists()) changed.push_back(deleted(list));
    for (const DocumentPath& path : stored.readGroup("Messages", player)) {
        const Document& left = committed(path);
        messages.push_back(left.exists() ? left : *stored.lookUp(path));
    }
    const auto isNeeded = [](const Document& each) {
        return std::ranges::any_of(each.fields.map(), mustStay, &Data::Map::value_type::second);
    };
    if (std::ranges::any_of(messages, isNeeded) && hasHolder(committed(saveMappings() / player))) {
        Document kept = record.before;
        if (!isShown(kept)) kept.fields = Data::Map{{"LastUpdateTime", record.time.unixSeconds()}};
        const DocumentPath left = Paths::GetChatUserDoc(textOf(kept["TeamID"]), player);
        for (Document& each : messages)
            if (each.path == left) sayWhoLeaves(each, *stored.lookUp(left), record.before, record.time);
        kept.fields["TeamID"] = "";
        if (record.before.exists() || record.after.exists())  // or an operator has deleted it before
            changed.push_back(std::move(kept));
    } else {
        for (Document& each : messages) each = deleted(each.path);
        if (!teamOf(committed, player).empty()) {  // or the player could go on there, with another gift
            Document left = record.after;
            left.fields["TeamID"] = "";
            changed.push_back(std::move(left));
        }
    }
    std::ranges::move(messages, std::back_inserter(changed));
    return changed;
}
const DocumentCascade records(Paths::GetLBDataPath(), deleteWithRecord);

const DocumentCascade lists(FriendDocuments::UserGameFriendDataBase(),
                            [](const DocumentCascade::Change& list, const DocumentLookup& committed,
                               StoredDocuments& stored) {
                                std::vector<Document> changed;
                                if (!list.isByOperator)
                                    leaveFriends(list.before, list.after, committed, stored, changed);
                                return changed;
                            });

}  // namespace
}  // namespace vantorel
