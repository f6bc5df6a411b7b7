// Who may read and write lives, lists of playmates, private chats and the jackpot's winner. See social_rules.h.
#include <algorithm>
#include <functional>
#include <iterator>
#include <map>
#include <set>
#include <utility>

#include "engine/base/digest.h"
#include "engine/base/work_meter.h"
#include "records/access/social_rules.h"
#include "records/chat/chat_payloads.h"
#include "records/chat/message_times.h"
#include "records/chat/message_types_class.h"
#include "records/documents/document_cascade.h"
#include "records/documents/document_field.h"
#include "records/documents/document_paths.h"
#include "records/documents/document_views.h"
#include "records/players/friends_records.h"
#include "records/players/shown_fields.h"

namespace vantorel {
namespace {

using Paths = FirebaseDocumentPaths;
using Type = MessageType;

// ---- lives

constexpr size_t LongestMail = 500;  // lives

UserGameFriendsData listOf(const DocumentLookup& look, const std::string& player) {
    return FriendDocuments::friends(look(FriendDocuments::UserGameFriendDataBase() / player))
        .value_or(UserGameFriendsData());
}

/// Counts the helps in the player's requests for lives, to the team and to one of the playmates.
int helpsFor(const DocumentLookup& look, const std::string& player, const DocumentPath& messages,
             const DocumentPath& chat) {
    int helps = 0;
    const auto add = [&](Type type, const std::string& text) {
        if (type == Type::RequestingHeartType) helps += LifeRequest::read(text).count();
    };
    if (messages && look(messages).exists())
        for (const auto& [time, text] : look(messages).fields.map())
            if (const auto message = StoredMessage::read(text)) add(message->type, message->text);
    if (const auto talk = chat ? FriendDocuments::friendship(look(chat)) : std::nullopt)
        for (const GameFriendChatData& message : talk->gameFriendChatDatas)
            if (message.chatUserID == player) add(message.type(), message.chatMessage);
    return helps;
}
/// Only the player can remove a life, by taking it. So nobody fills the mail with lives from an insulting name.
bool answersRequest(const Access& access, const std::string& player) {
    const DocumentPath messages = Paths::GetChatUserDoc(teamOf(access.otherBefore, player), player);
    const UserGameFriendsData list = listOf(access.otherBefore, player);
    const GameFriend* const me = list.friendOf(access.player);
    const DocumentPath chat =
        me ? FriendDocuments::UserGameFriendshipDataBase() / me->friendshipUniqueID : DocumentPath();
    return helpsFor(access.other, player, messages, chat) > helpsFor(access.otherBefore, player, messages, chat);
}

/// Lives that others have given to the player.
bool mayUseMail(const Access& access) {
    const std::string &owner = access.names[0], &me = access.player;
    const auto changed = changedFields(access);
    if (me.empty()) return false;
    if (me == owner)
        return std::ranges::none_of(changed, [&](const auto& field) { return access.after.fields.has(field); });
    if (!areTeamMates(access, me, owner) && !listOf(access.otherBefore, owner).friendOf(me)) return false;
    if (!access.writes) return true;
    return mayWriteToOthers(access) && changed == std::set{NewLife} &&
           textOf(access.after[NewLife]).starts_with(me + ":") && answersRequest(access, owner);
}

/// Returns the part of the player's name that others see.
std::string shownNameOf(const DocumentLookup& look, const std::string& player) {
    return firstLetters(textOf(look(Paths::GetLBUserData(player))["DisplayName"]), LongestShownName);
}

/// A new life gets the name that its giver has, and a time of the store. Games know the lives that they have taken by
/// their times, and would take another one with the same time for one of these. The oldest lives make room for it, so
/// hundreds of strangers can't fill the mail.
bool tidyMail(Document& mail, size_t, const Caller&, const DocumentLookup& stored, Date now) {
    const Data::Map sent = mail.fields.map();
    const Document& before = stored(mail.path);
    Data::Map& lives = mail.fields.map();
    for (const auto& [time, life] : sent) {
        if (before.fields.has(time)) continue;
        const std::string giver = textOf(life).substr(0, textOf(life).find(':'));
        lives.erase(time);
        lives["0"] = giver + ":" + shownNameOf(stored, giver);  // gets its time below, and is the only new one
    }
    correctTimes(mail, before, now);
    while (lives.size() > LongestMail) lives.erase(lives.begin());
    return lives != sent;
}
const DocumentRule lives("FBLeaderBoardNew/LeaderBoard/LBLivesData/{player}", mayUseMail, tidyMail);

/// Returns what others see of a document, with a version of just that. The stored one would tell when the rest changes,
/// and who has changed another document in the same commit.
Document shownPart(const DocumentPath& path, Data fields) {
    if (fields.map().empty()) return {path, {}, 0};
    constexpr size_t Digits = 15;  // of 4 bits, so that nobody finds another part with a given version
    const int64_t version = std::stoll(engine::sha256(fields.toJson()).substr(0, Digits), nullptr, 16);
    return {path, std::move(fields), version};
}

/// Others see the lives that they have given. Everybody sees how many a player has given, so the time of another life
/// would tell who the owner's playmates are.
Document shownMail(const Document& mail, const std::string& player, const DocumentLookup&) {
    if (player == mail.id()) return mail;
    Data::Map given = mail.fields.map();
    std::erase_if(given, [&](const auto& life) { return !textOf(life.second).starts_with(player + ":"); });
    return shownPart(mail.path, std::move(given));
}
/// Games name a life by a second that looks free to them, but may have a life that they don't see.
void addLife(const Batch::Write& write, const Caller& caller, Batch& stored) {
    addToHidden(write, caller, stored);
    if (write.document.id() == caller.claimedPlayer || write.fields.size() != 1) return;
    FieldValues& fields = stored.writes.back().fields;
    const FieldValue life = fields.begin()->second;
    fields = {{NewLife, life}};
}
const DocumentView mails(Paths::getLBLives(), {.show = shownMail, .write = addLife});

// ---- the lists of playmates

/// True unless the text holds more than the record that was read from it.
bool isCompact(const Data& text, const std::string& record) { return textOf(text).size() <= record.size(); }

/// Stores the record in one form. Otherwise a player could write it in others all the time, and each would be sent to
/// everybody who follows the document. Returns whether that changes the document.
bool storeAs(Document& document, const char* field, std::string record) {
    if (document[field] == record) return false;
    document.fields[field] = std::move(record);
    return true;
}

/// Strangers' requests make room for newer ones, so that nobody can fill the list of another player. They leave the
/// senders' lists too (deleted_players.cpp), so a sender can ask again.
std::vector<Document> removeOldestRequests(const DocumentCascade::Change& list, const DocumentLookup& committed,
                                           StoredDocuments& /*stored*/) {
    const std::string& owner = list.after.id();
    auto data = FriendDocuments::friends(list.after);
    if (!data || list.isByOperator) return {};
    auto& requests = data->gameFriendRequests;
    const auto isReceived = [&](const GameFriendRequest& request) { return request.sentToUser == owner; };
    int64_t excess = std::ranges::count_if(requests, isReceived) - UserGameFriendsData::MostReceived;
    if (excess <= 0) return {};
    const std::string team = textOf(committed(Paths::GetLBUserData(owner))["TeamID"]);
    const auto mates = team.empty() ? std::vector<std::string>() : listedBy(committed, team);
    std::erase_if(requests, [&](const GameFriendRequest& request) {
        return excess > 0 && isReceived(request) && std::ranges::count(mates, request.sentFromUser) == 0 && excess--;
    });
    Document shortened = list.after;
    shortened.fields[FriendDocuments::DocumentGameFriendsData] = toJson(*data);
    return {shortened};
}
const DocumentCascade requests(FriendDocuments::UserGameFriendDataBase(), removeOldestRequests);

/// An empty list of a player who doesn't exist would stay for ever. The rules can't refuse it, or the answer would tell
/// whether a player has a list.
bool tidyFriends(Document& document, size_t, const Caller&, const DocumentLookup& stored, Date) {
    const auto data = FriendDocuments::friends(document);
    if (data && data->gameFriends.empty() && data->gameFriendRequests.empty() && !stored(document.path).exists()) {
        document.fields = {};
        return true;
    }
    return data && storeAs(document, FriendDocuments::DocumentGameFriendsData, toJson(*data));
}

bool concerns(const GameFriendRequest& request, const std::string& player) {
    return request.sentFromUser == player || request.sentToUser == player;
}
bool concerns(const GameFriend& each, const std::string& player) { return each.userID == player; }

/// Others see what concerns themselves, and whether the list is full.
void hideOthers(UserGameFriendsData& list, const std::string& player) {
    const bool isFull = list.gameFriends.size() >= UserGameFriendsData::MostFriends;
    std::erase_if(list.gameFriendRequests, [&](const auto& each) { return !concerns(each, player); });
    std::erase_if(list.gameFriends, [&](const auto& each) { return !concerns(each, player); });
    // Games count the entries. A slash is in no player's id.
    while (isFull && list.gameFriends.size() < UserGameFriendsData::MostFriends)
        list.gameFriends.push_back({"/" + std::to_string(list.gameFriends.size()), ""});
}

Document shownList(const Document& stored, const std::string& player, const DocumentLookup&) {
    auto list = FriendDocuments::friends(stored).value_or(UserGameFriendsData());
    const auto fieldsOf = [&] { return Data::Map{{FriendDocuments::DocumentGameFriendsData, toJson(list)}}; };
    if (player == stored.id()) return {stored.path, fieldsOf(), stored.version};
    hideOthers(list, player);
    const bool isEmpty = list.gameFriendRequests.empty() && list.gameFriends.empty();
    return shownPart(stored.path, isEmpty ? Data::Map() : fieldsOf());
}

/// Takes over which of these entries a player has added or removed.
template <class Entry>
void takeOver(std::vector<Entry>& stored, const std::vector<Entry>& written, const auto& isChanged) {
    const std::vector<Entry> before = stored;
    const auto differsFrom = [&](const std::vector<Entry>& list, const Entry& each) {
        WorkMeter::count(0);  // the time counts
        return isChanged(each) && std::ranges::count(list, each) == 0;
    };
    std::erase_if(stored, [&](const Entry& each) { return differsFrom(written, each); });
    std::ranges::copy_if(written, std::back_inserter(stored),
                         [&](const Entry& each) { return differsFrom(before, each); });
}

/// Games add and remove an entry by writing the whole list as they see it. So others change only what names themselves,
/// and the owner changes no entry that has come or gone since the game has read the list.
void completeList(Document& written, const Document& stored, const std::string& player, const Document* read) {
    const bool hasList = written.fields.has(FriendDocuments::DocumentGameFriendsData);
    const auto change = FriendDocuments::friends(hasList ? written : Document());
    if (!written.exists() || !change) return;
    auto list = FriendDocuments::friends(stored).value_or(UserGameFriendsData());
    if (player == written.id()) {
        const auto before = read ? FriendDocuments::friends(*read) : std::nullopt;
        if (!before) return;
        const auto takeChanges = [](auto& entries, const auto& known, const auto& wanted) {
            takeOver(entries, wanted, [&](const auto& each) {
                return (std::ranges::count(known, each) == 0) != (std::ranges::count(wanted, each) == 0);
            });
        };
        takeChanges(list.gameFriendRequests, before->gameFriendRequests, change->gameFriendRequests);
        takeChanges(list.gameFriends, before->gameFriends, change->gameFriends);
    } else {
        const auto isOwn = [&](const auto& each) { return concerns(each, player); };
        takeOver(list.gameFriendRequests, change->gameFriendRequests, isOwn);
        takeOver(list.gameFriends, change->gameFriends, isOwn);
    }
    written.fields[FriendDocuments::DocumentGameFriendsData] = toJson(list);
}
/// Strangers who ask for friendship and withdraw that all the time can't keep the owner from writing to playmates, or
/// from removing one. Neither can playmates who come and go. But none may have taken over the chat of another, or words
/// could reach the wrong one.
bool mergesOthers(const Document& read, const Document& now, const std::string& player) {
    const auto before = FriendDocuments::friends(read), after = FriendDocuments::friends(now);
    return player == now.id() && before && after &&
           std::ranges::all_of(after->gameFriends, [&](const GameFriend& each) {
               return std::ranges::count(before->gameFriends, each) > 0 ||
                      !before->hasFriendship(each.friendshipUniqueID);
           });
}
const DocumentView lists(FriendDocuments::UserGameFriendDataBase(),
                         {.show = shownList, .write = addToHidden, .complete = completeList, .merges = mergesOthers});

bool isBetween(const GameFriendshipData& chat, const std::string& a, const std::string& b) {
    return a != b && chat.friendIds.size() == 2 && chat.hasFriend(a) && chat.hasFriend(b);
}
bool names(const UserGameFriendsData& list, const std::string& player, const std::string& chat) {
    return std::ranges::any_of(list.gameFriends, [&](const GameFriend& each) {
        return each.userID == player && each.friendshipUniqueID == chat;
    });
}
std::optional<GameFriendshipData> chatIn(const DocumentLookup& look, const std::string& id) {
    const DocumentPath path = FriendDocuments::UserGameFriendshipDataBase() / id;
    return path ? FriendDocuments::friendship(look(path)) : std::nullopt;
}

/// Counts equal pairs: the players of a request, or a friend and the chat.
using Pairs = std::map<std::pair<std::string, std::string>, int>;
Pairs requestsIn(const UserGameFriendsData& list) {
    Pairs all;
    for (const GameFriendRequest& each : list.gameFriendRequests) all[{each.sentFromUser, each.sentToUser}]++;
    return all;
}
Pairs friendsIn(const UserGameFriendsData& list) {
    Pairs all;
    for (const GameFriend& each : list.gameFriends) all[{each.userID, each.friendshipUniqueID}]++;
    return all;
}
/// Calls the functions for each pair that appears or disappears. None may come twice.
bool eachPair(Pairs before, Pairs after, const auto& mayAppear, const auto& mayDisappear) {
    for (const auto& [pair, count] : after)
        if (const auto known = before.find(pair);
            known == before.end() ? count > 1 || !mayAppear(pair.first, pair.second) : count > known->second)
            return false;
    return std::ranges::all_of(before, [&](const auto& each) {
        return after.contains(each.first) || mayDisappear(each.first.first, each.first.second);
    });
}

std::string socialIdOf(const Access& access, const std::string& player) {
    return textOf(access.otherBefore(Paths::GetLBUserData(player))["FBUserID"]);
}

constexpr size_t LongestChatId = 40;  // games draw 19 digits

/// How the commit changes a player's list of requests and playmates.
class ListChange {
public:
    ListChange(const Access& access, UserGameFriendsData after)
        : access_(access),
          me_(access.player),
          owner_(access.names[0]),
          before_(FriendDocuments::friends(access.before).value_or(UserGameFriendsData())),
          after_(std::move(after)) {}

    bool isAllowed() const {
        return (me_ == owner_ || access_.after.exists()) &&
               toJson(partOf(before_, after_)) == toJson(partOf(after_, before_)) &&
               eachPair(
                   requestsIn(before_), requestsIn(after_),
                   [&](const auto& from, const auto& to) { return mayAsk({from, to}); },
                   [&](const auto& from, const auto& to) { return mayEndRequest({from, to}); }) &&
               eachPair(
                   friendsIn(before_), friendsIn(after_),
                   [&](const auto& player, const auto& chat) { return mayBefriend(player, chat); },
                   [&](const auto& player, const auto& chat) { return mayPart(player, chat); });
    }

private:
    /// Returns what both lists have. It stays as it was, with its times and its order. Otherwise a player could change
    /// the list all the time, and nobody else could on a slow line.
    static UserGameFriendsData partOf(UserGameFriendsData list, const UserGameFriendsData& other) {
        std::erase_if(list.gameFriendRequests, [&](const auto& each) { return !other.hasRequest(each); });
        std::erase_if(list.gameFriends,
                      [&](const GameFriend& each) { return !names(other, each.userID, each.friendshipUniqueID); });
        return list;
    }
    const UserGameFriendsData& now(const std::string& player) const {
        return lists_.try_emplace(player, listOf(access_.other, player)).first->second;
    }
    bool mayAsk(const GameFriendRequest& request) const {
        const auto& sent = now(request.sentFromUser).gameFriendRequests;
        return me_ == request.sentFromUser && me_ != request.sentToUser && !now(me_).friendOf(request.sentToUser) &&
               !now(me_).hasRequest({request.sentToUser, me_}) &&  // games offer to accept it
               isShown(access_.otherBefore(Paths::GetLBUserData(request.sentToUser))) &&
               isShown(access_.other(Paths::GetLBUserData(me_))) &&  // or no list would show the playmate
               (owner_ == me_ || owner_ == request.sentToUser) && now(me_).hasRequest(request) &&
               now(request.sentToUser).hasRequest(request) &&
               std::ranges::count(sent, me_, &GameFriendRequest::sentFromUser) <= UserGameFriendsData::MostSent;
    }
    /// The store then takes the owner out of the other list, see leaveFriends. A game that does it must read that list,
    /// which the other player could change all the time, to stay.
    bool leavesToStore(const std::string& other) const {
        const DocumentPath path = FriendDocuments::UserGameFriendDataBase() / other;
        return me_ == owner_ && access_.other(path).fields == access_.otherBefore(path).fields;
    }
    bool mayEndRequest(const GameFriendRequest& request) const {
        const std::string& other = request.sentFromUser == owner_ ? request.sentToUser : request.sentFromUser;
        return leavesToStore(other) || !now(other).hasRequest(request);
    }
    /// Friends of the social network need no request, but leave places for others. The sign-in providers of a server
    /// name no friends, so anybody with an account could be one there.
    bool isInvited(const std::string& other) const {
        constexpr int Places = 10;
        if (listOf(access_.otherBefore, other).hasRequest({other, me_})) return true;
        const std::string mine = socialIdOf(access_, me_);
        // Anybody can write any id into the own record, so it must be the account that has signed in.
        return !access_.caller.needsAccount && !mine.empty() && access_.caller.account("Facebook") == mine &&
               !socialIdOf(access_, other).empty() &&
               now(other).gameFriends.size() <= UserGameFriendsData::MostFriends - Places;
    }
    /// The entry is in both lists, and its chat is new. A request that stayed would allow the next friendship, too.
    bool mayBefriend(const std::string& player, const std::string& chat) const {
        const std::string& other = owner_ == me_ ? player : owner_;
        const auto started = chatIn(access_.other, chat);
        return (owner_ == me_ || player == me_) && now(player).friendOf(owner_) && names(now(player), owner_, chat) &&
               std::ranges::count(after_.gameFriends, player, &GameFriend::userID) == 1 &&
               after_.gameFriends.size() <= UserGameFriendsData::MostFriends && chat.size() <= LongestChatId &&
               started && isBetween(*started, owner_, player) && !chatIn(access_.otherBefore, chat) &&
               !after_.hasRequest({owner_, player}) && !after_.hasRequest({player, owner_}) && isInvited(other);
    }
    /// The chat ends with the friendship. That of others stays, also if an entry names it.
    bool mayPart(const std::string& player, const std::string& chat) const {
        if (leavesToStore(player)) return true;
        const auto left = chatIn(access_.other, chat);
        return !names(now(player), owner_, chat) &&
               (after_.friendOf(player) || !left || !isBetween(*left, owner_, player));
    }

    const Access& access_;
    const std::string &me_, &owner_;
    const UserGameFriendsData before_, after_;
    mutable std::map<std::string, UserGameFriendsData> lists_;  // as the commit leaves them
};

bool mayUseFriends(const Access& access) {
    const bool isOwn = access.player == access.names[0];
    if (access.player.empty() || (!isOwn && !mayWriteToOthers(access))) return false;
    if (!access.writes) return true;  // games read another's list to write a request there
    if (isOwn && !access.after.exists() && !access.other(Paths::GetLBUserData(access.player)).exists())
        return true;  // the account ends, and nothing that others have written may hold it back
    const auto after = FriendDocuments::friends(access.after);
    const char* const field = FriendDocuments::DocumentGameFriendsData;
    const auto changed = changedFields(access);
    return after && (changed.empty() || changed == std::set<std::string>{field}) &&
           (!access.after.exists() || isCompact(access.after[field], toJson(*after))) &&
           ListChange(access, *after).isAllowed();
}
const DocumentRule friends("UserGameFriendDataBase/{player}", mayUseFriends, tidyFriends);

/// Chats show all of this. A friend could fill the chat unnoticed with invitations to teams that don't exist, and with
/// requests that have all their lives. An invitation could also appear above an answer later, when its team is founded.
bool mayWrite(const Access& access, const GameFriendChatData& message) {
    if (message.chatUserID != access.player) return false;
    switch (message.type()) {
        case Type::ChatType:
            return lengthInJson(message.chatMessage) <= LongestMessage && areTyped(message.chatMessage);
        case Type::EmojiType:
            return lengthInJson(message.chatMessage) <= LongestSticker;
        case Type::RequestingHeartType:
            return message.chatMessage == "0/1/";
        case Type::RequestInviteToJoinTeam:
            return isMember(access.other, access.player, message.chatMessage);
        default:
            return false;  // a gift or a notice of a team would be forged
    }
}

/// Each of a player's games waits half an hour between two requests.
bool hasAskedOften(const Access& access, const std::vector<GameFriendChatData>& chat) {
    constexpr int64_t Wait = 30 * 60, Devices = 3;
    return std::ranges::count_if(chat, [&](const GameFriendChatData& each) {
               return each.chatUserID == access.player && each.type() == Type::RequestingHeartType &&
                      each.chatTime > access.now.unixSeconds() - Wait &&
                      each.chatTime <= access.now.unixSeconds() + AllowedSecondsAhead;
           }) >= Devices;
}

/// Messages stay as they were sent, or "Yes" could answer another question. Players answer a friend's request for
/// lives, and write below all others. Games leave out the oldest of a long chat, see restoreOldest. A commit writes
/// one message, as games do, or a friend could fill the chat and the other player's line at once.
bool mayChangeMessages(const Access& access, const std::vector<GameFriendChatData>& before,
                       const std::vector<GameFriendChatData>& after) {
    const std::string& me = access.player;
    const bool isLong = after.size() >= GameFriendshipData::LongestChat;
    auto next = before.begin();
    int written = 0;
    for (const GameFriendChatData& message : after) {
        const auto same = std::find_if(next, before.end(), [&](const GameFriendChatData& old) {
            return old == message ||
                   (old.chatUserID != me && old.IsSenderEqual(message) &&
                    answers({old.type(), old.chatMessage}, {message.type(), message.chatMessage}, me));
        });
        if (same != next && !(isLong && next == before.begin())) return false;
        if ((same == before.end() || *same != message) && ++written > 1) return false;
        if (same == before.end() && !mayWrite(access, message)) return false;
        if (same == before.end() && message.type() == Type::RequestingHeartType && hasAskedOften(access, before))
            return false;
        next = same == before.end() ? same : same + 1;
    }
    return next == before.end();
}

bool mayChangeChat(const Access& access, const GameFriendshipData& before, const GameFriendshipData& after) {
    if (before.friendIds != after.friendIds || before.friendshipUniqueID != after.friendshipUniqueID ||
        before.friendshipStartDateTime != after.friendshipStartDateTime ||
        before.lastSeenMessageTime.size() != after.lastSeenMessageTime.size())
        return false;
    for (size_t i = 0; i < before.friendIds.size() && i < before.lastSeenMessageTime.size(); i++)
        if (before.friendIds[i] != access.player && before.lastSeenMessageTime[i] != after.lastSeenMessageTime[i])
            return false;
    return mayChangeMessages(access, before.gameFriendChatDatas, after.gameFriendChatDatas);
}

/// A new chat is between two players whose lists name it, and is empty.
bool mayStartChat(const Access& access, const GameFriendshipData& chat) {
    const std::string& id = access.names[0];
    return chat.hasFriend(access.player) && chat.friendIds.size() == 2 && chat.friendshipUniqueID == id &&
           chat.gameFriendChatDatas.empty() && chat.lastSeenMessageTime == std::vector<int64_t>{0, 0} &&
           names(listOf(access.other, chat.friendIds[0]), chat.friendIds[1], id) &&
           names(listOf(access.other, chat.friendIds[1]), chat.friendIds[0], id);
}
/// A chat ends when the lists name it no longer.
bool mayEndChat(const Access& access, const GameFriendshipData& chat) {
    const std::string& id = access.names[0];
    return chat.friendIds.size() != 2 || (!names(listOf(access.other, chat.friendIds[0]), chat.friendIds[1], id) &&
                                          !names(listOf(access.other, chat.friendIds[1]), chat.friendIds[0], id));
}
/// Each help comes with a life of its own, so the same life can't answer a request in the team's chat.
bool givesLives(const Access& access, const GameFriendshipData& before, const GameFriendshipData& after) {
    std::map<std::string, int> helps;
    const auto known = after.messagesIn(before);
    for (size_t i = 0; i < known.size(); i++) {
        const GameFriendChatData& message = after.gameFriendChatDatas[i];
        if (message.chatUserID != access.player && known[i] && *known[i] != message) helps[message.chatUserID]++;
    }
    return std::ranges::all_of(helps, [&](const auto& help) {
        const std::string& player = help.first;
        const DocumentPath messages = Paths::GetChatUserDoc(teamOf(access.otherBefore, player), player);
        return help.second <= livesGivenTo(access, player) &&
               (!messages || access.other(messages).fields == access.otherBefore(messages).fields);
    });
}

/// Games leave out the oldest message of a long chat. The store decides which one it loses, see shorten.
void restoreOldest(GameFriendshipData& chat, const GameFriendshipData& before) {
    const auto& old = before.gameFriendChatDatas;
    const auto known = chat.messagesIn(before);
    const auto first = std::ranges::find_if(known, [](const auto* message) { return message != nullptr; });
    const auto end = first == known.end() ? old.end() : old.begin() + (*first - old.data());
    chat.gameFriendChatDatas.insert(chat.gameFriendChatDatas.begin(), old.begin(), end);
}
/// Chats don't show invitations to a team that has ended, or requests that have their life. So of a long chat, only the
/// last ones of each friend stay. Games send fewer in a day, so a friend who returns after one misses none. Returns
/// whether there were more.
bool dropOldRequests(std::vector<GameFriendChatData>& messages) {
    constexpr int Most = 50;
    const size_t before = messages.size();
    std::map<std::string, int> kept;
    for (size_t i = messages.size(); i-- > 0;) {
        const bool isWords = messages[i].type() == Type::ChatType || messages[i].type() == Type::EmojiType;
        if (!isWords && ++kept[messages[i].chatUserID] > Most) messages.erase(messages.begin() + ptrdiff_t(i));
    }
    return messages.size() < before;
}
/// A long chat loses its oldest messages, whoever has written them, so answers stay below their questions. But who
/// writes a quarter of it without an answer loses messages of these, and not what others have written before. The first
/// of them stays, because it may be an answer.
void shorten(GameFriendshipData& chat) {
    constexpr size_t MostBytes = GameFriendshipData::LongestText, MostMessages = GameFriendshipData::LongestChat;
    const auto lengthOf = [](const GameFriendChatData& message) { return lengthInJson(toJson(message)); };
    auto& messages = chat.gameFriendChatDatas;
    size_t bytes = lengthInJson(toJson(chat)), unanswered = 0, unansweredBytes = 0;
    const auto isLong = [&] { return bytes > MostBytes || messages.size() > MostMessages; };
    // A changed game can make the document long with blanks, and must not take back an answered request with them.
    if (isLong() && dropOldRequests(messages)) bytes = lengthInJson(toJson(chat));
    for (size_t i = messages.size(); i-- > 1 && messages[i - 1].chatUserID == messages.back().chatUserID; unanswered++)
        unansweredBytes += lengthOf(messages[i]);
    while (!messages.empty() && isLong()) {
        const bool isFlood = unanswered > MostMessages / 4 || unansweredBytes > MostBytes / 4;
        const auto oldest = isFlood ? messages.end() - ptrdiff_t(unanswered) : messages.begin();
        const size_t length = lengthOf(*oldest);
        bytes -= length;
        if (isFlood) unanswered--, unansweredBytes -= length;
        messages.erase(oldest);
    }
}

bool tidyPrivateChat(Document& document, size_t bytes, const Caller&, const DocumentLookup& stored, Date now) {
    auto read = FriendDocuments::friendship(document);
    if (!read) return false;
    GameFriendshipData& chat = *read;
    const auto before = FriendDocuments::friendship(stored(document.path)).value_or(GameFriendshipData());
    restoreOldest(chat, before);  // finds them by their times
    correctTimes(chat, before, now);
    const auto hasAdded = std::erase_if(document.fields.map(), [](const auto& field) {
        return std::ranges::count(FriendDocuments::AddedFields, field.first) > 0;
    });
    if (bytes > GameFriendshipData::LongestText || chat.gameFriendChatDatas.size() > GameFriendshipData::LongestChat)
        shorten(chat);
    return storeAs(document, FriendDocuments::DocumentGameFriendShipData, toJson(chat)) || hasAdded > 0;
}

/// Leaves the newest messages that have about this many bytes.
bool keepNewestOfChats(std::vector<Document>& chats, size_t bytes) {
    bool hasRemoved = false;
    for (Document& document : chats) {
        auto chat = FriendDocuments::friendship(document);
        if (!chat) continue;
        auto& messages = chat->gameFriendChatDatas;
        size_t length = 0;
        auto first = messages.end();
        while (first != messages.begin() && length <= bytes) length += toJson(*--first).size();
        if (first == messages.begin()) continue;
        messages.erase(messages.begin(), first);
        document.fields[FriendDocuments::DocumentGameFriendShipData] = toJson(*chat);
        hasRemoved = true;
    }
    return hasRemoved;
}
const GrowingCollection privateChats("UserGameFriendshipDataBase", keepNewestOfChats);

bool mayUseFriendship(const Access& access) {
    if (access.player.empty()) return false;
    const char* const field = FriendDocuments::DocumentGameFriendShipData;
    // Nobody's request takes the time to read a chat of others, which would tell that it exists.
    const std::string quoted = '"' + access.player + '"';
    if (access.before.exists() && textOf(access.before[field]).find(quoted) == std::string::npos) return false;
    const auto before = FriendDocuments::friendship(access.before);
    const bool isMine = before && before->hasFriend(access.player);
    if (!access.writes) return !access.before.exists() || isMine;
    if (!mayWriteToOthers(access)) return false;
    if (!access.after.exists()) return isMine && mayEndChat(access, *before);
    const auto after = FriendDocuments::friendship(access.after);
    std::set<std::string> fields(FriendDocuments::AddedFields.begin(), FriendDocuments::AddedFields.end());
    fields.insert(field);
    const auto changed = changedFields(access);
    if (!after || !std::ranges::includes(fields, changed) ||
        (changed.contains(field) && !isCompact(access.after[field], toJson(*after))))
        return false;
    if (!access.before.exists()) return mayStartChat(access, *after);
    return isMine && mayChangeChat(access, *before, *after) && givesLives(access, *before, *after);
}
const DocumentRule friendships("UserGameFriendshipDataBase/*", mayUseFriendship, tidyPrivateChat);

// ---- the jackpot

/// Anybody can say that they have won, but only now and with the own name.
bool correctWinner(Document& winner, size_t, const Caller&, const DocumentLookup& stored, Date now) {
    Data::Map corrected = winner.fields.map();
    corrected["DisplayName"] = shownNameOf(stored, textOf(winner["UserId"]));
    for (const char* portrait : {"AvtarPic", "AvtarFrame"})  // earlier games report an error without them
        if (!winner[portrait].isInt()) corrected[portrait] = 0;
    const Date won{winner["Time"].isInt() ? winner["Time"].asInt() : 0};
    if (won > now || now - won > Span::days(1)) corrected["Time"] = now.ticks;
    const bool isCorrected = winner.fields != corrected;
    winner.fields = std::move(corrected);
    return isCorrected;
}
const DocumentRule jackpot(
    "FBLeaderBoardNew/SpinRootData",
    [](const Access& access) {
        constexpr size_t Longest = 400;
        return !access.writes || (mayWriteToOthers(access) && access.after["UserId"] == access.player &&
                                  access.after.fields.toJson().size() <= Longest);
    },
    correctWinner);

}  // namespace
}  // namespace vantorel
