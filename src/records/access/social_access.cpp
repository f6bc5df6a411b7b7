// Who may read and write the documents of players, teams, chats and friends. A player has proved to be the one that
// Access::player names.
#include <algorithm>
#include <set>
#include <tuple>

#include "records/chat/chat_payloads.h"
#include "records/chat/future_times.h"
#include "records/chat/message_types_class.h"
#include "records/documents/document_index.h"
#include "records/documents/document_paths.h"
#include "records/documents/document_rules.h"
#include "records/players/friends_records.h"
#include "records/teams/team_detail.h"

namespace vantorel {
namespace {

using Paths = FirebaseDocumentPaths;
using Type = MessageType;

// ---- what a commit changes

std::set<std::string> changedFields(const Access& access) {
    std::set<std::string> changed;
    for (const Document* document : {&access.before, &access.after})
        if (document->exists())
            for (const auto& [field, value] : document->fields.map())
                if (access.before.fields.has(field) != access.after.fields.has(field) ||
                    access.before[field] != access.after[field])
                    changed.insert(field);
    return changed;
}
/// Every writer may also set the time of the update.
bool changesOnly(const Access& access, std::set<std::string> allowed) {
    allowed.insert("LastUpdateTime");
    return access.before.exists() && access.after.exists() && std::ranges::includes(allowed, changedFields(access));
}

// Players leave messages, requests and lives with each other. The longest that a game writes are far shorter than
// these.
constexpr size_t LongestMessage = 2'200;  // bytes: 500 letters and the type
constexpr size_t LongestNotice = 400;     // a name and a few words
constexpr int MostLives = 20;             // from one sender, until the player takes them
constexpr size_t LongestOfSender = 64'000;

std::string textOf(const Data& value) { return value.isText() ? value.text() : ""; }
int64_t numberOf(const Data& value) { return value.isInt() ? value.asInt() : 0; }

// ---- teams

std::string teamOf(const DocumentLookup& look, const std::string& player) {
    return textOf(look(Paths::GetLBUserData(player))["TeamID"]);
}
TeamDetail teamIn(const Document& document) { return {document.fields, document.id()}; }

std::vector<std::string> listedBy(const DocumentLookup& look, const std::string& teamId) {
    return TeamDetail::memberIdsIn(look(Paths::GetLBTeamData(teamId)).fields);
}

/// A member is listed by the team, and names it. Roles count only for members.
bool isMember(const DocumentLookup& look, const std::string& player, const std::string& teamId) {
    return !player.empty() && !teamId.empty() && teamOf(look, player) == teamId &&
           std::ranges::count(listedBy(look, teamId), player) > 0;
}
bool isLeader(const Access& access, const std::string& teamId) {
    return isMember(access.otherBefore, access.player, teamId) &&
           textOf(access.otherBefore(Paths::GetLBTeamData(teamId))["Leader"]) == access.player;
}
bool isCoLeader(const Access& access, const std::string& teamId) {
    return isMember(access.otherBefore, access.player, teamId) &&
           textOf(access.otherBefore(Paths::GetLBTeamData(teamId))["CoLeader"]) == access.player;
}
bool areTeamMates(const Access& access, const std::string& a, const std::string& b) {
    const std::string team = teamOf(access.otherBefore, a);
    return a != b && isMember(access.otherBefore, a, team) && isMember(access.otherBefore, b, team);
}
bool askedToJoin(const Access& access, const std::string& player, const std::string& teamId) {
    const Document messages = access.otherBefore(Paths::GetChatUserDoc(teamId, player));
    return messages.exists() && std::ranges::any_of(messages.fields.map(), [](const auto& field) {
               const auto message = StoredMessage::read(field.second);
               return message && message->type == Type::RequestToJoinTeamType;
           });
}

// ---- a player's document

bool ownerMayWrite(const Access& access) {
    const std::string team = textOf(access.after["TeamID"]);
    return team == textOf(access.before["TeamID"]) || team.empty() ||
           teamIn(access.other(Paths::GetLBTeamData(team))).lists(access.player);
}
bool countsGivenLife(const Access& access) {
    return changesOnly(access, {"Request"}) &&
           numberOf(access.after["Request"]) == numberOf(access.before["Request"]) + 1 &&
           areTeamMates(access, access.player, access.names[0]);
}
bool admitsPlayer(const Access& access) {
    const std::string team = textOf(access.after["TeamID"]);
    return changesOnly(access, {"TeamID"}) && textOf(access.before["TeamID"]).empty() && isLeader(access, team) &&
           askedToJoin(access, access.names[0], team) &&
           teamIn(access.other(Paths::GetLBTeamData(team))).lists(access.names[0]);
}
bool removesMember(const Access& access) {
    const std::string team = textOf(access.before["TeamID"]);
    return changesOnly(access, {"TeamID", "IsUserRemovedBytheLeader"}) && access.after["TeamID"] == "" &&
           textOf(access.after["IsUserRemovedBytheLeader"]).size() <= LongestNotice &&
           (isLeader(access, team) || isCoLeader(access, team)) &&
           textOf(access.otherBefore(Paths::GetLBTeamData(team))["Leader"]) != access.names[0];
}

const PublicCollection playersArePublic(Paths::GetLBDataPath());
const DocumentRule players("FBLeaderBoardNew/LeaderBoard/LBDataNewTST/*", [](const Access& access) {
    if (access.player.empty()) return false;
    if (access.player == access.names[0]) return ownerMayWrite(access);
    return countsGivenLife(access) || admitsPlayer(access) || removesMember(access);
});

// The leaderboards, the search and the members of a team.
Query ofPlayers() { return Query(Paths::GetLBDataPath()); }
Query scoredBetween(const char* date, const char* score) {
    return ofPlayers().greater(date, 0).less(date, 0).orderByDescending(score);
}
const DocumentIndex playersIndexes[] = {
    DocumentIndex(ofPlayers().equal("DisplayName", "")),
    DocumentIndex(ofPlayers().equal("TeamID", "")),
    DocumentIndex(ofPlayers().orderByDescending("ReachLevel")),
    DocumentIndex(ofPlayers().equal("Country", "").orderByDescending("ReachLevel")),
    DocumentIndex(scoredBetween("DailyLeaderBoardDate", "DailyLeaderBoardScore"), Span::days(1)),
    DocumentIndex(scoredBetween("DailyLeaderBoardDate", "DailyLeaderBoardScore").equal("Country", ""), Span::days(1)),
    DocumentIndex(scoredBetween("WeeklyLeaderBoardDate", "WeeklyLeaderBoardScore"), Span::days(7)),
    DocumentIndex(scoredBetween("WeeklyLeaderBoardDate", "WeeklyLeaderBoardScore").equal("Country", ""), Span::days(7)),
};

// ---- a team's document

/// Fields that follow from who the members are.
const std::set<std::string> MemberFields = {"TeamUserIDs", "Member", "TeamScore", "TeamRequest"};

std::set<std::string> with(std::set<std::string> fields, const std::set<std::string>& more) {
    fields.insert(more.begin(), more.end());
    return fields;
}

bool foundsTeam(const Access& access) {
    const TeamDetail team = teamIn(access.after);
    return !access.before.exists() && access.after.exists() && team.TeamID == access.names[0] &&
           team.Leader == access.player && team.memberIds() == std::vector{access.player} && team.Member == 1;
}
bool joinsTeam(const Access& access) {
    const TeamDetail before = teamIn(access.before), after = teamIn(access.after);
    auto expected = before.memberIds();
    expected.push_back(access.player);
    return changesOnly(access, MemberFields) && before.TeamType == "Public" && !before.lists(access.player) &&
           !before.isFull() && after.Member == int(expected.size()) && after.memberIds() == expected &&
           numberOf(access.otherBefore(Paths::GetLBUserData(access.player))["ReachLevel"]) >= before.RequiredLevel;
}
/// Removes only listed players for whom `allows` holds. The roles of others stay, and the lead of one who is removed or
/// no member passes to a member who stays.
bool removesListed(const Access& access, const auto& allows) {
    const TeamDetail before = teamIn(access.before), after = teamIn(access.after);
    auto gone = before.memberIds(), left = after.memberIds();
    for (const std::string& id : left)
        if (!std::erase(gone, id)) return false;
    const auto isGone = [&](const std::string& id) { return std::ranges::count(gone, id) > 0; };
    const bool isLed = isMember(access.otherBefore, before.Leader, access.names[0]);
    const bool keepsLeader =
        isGone(before.Leader) || !isLed
            ? after.lists(after.Leader) && isMember(access.otherBefore, after.Leader, access.names[0])
            : after.Leader == before.Leader;
    const bool keepsCoLeader = after.CoLeader == before.CoLeader || (after.CoLeader.empty() && isGone(before.CoLeader));
    return (!gone.empty() || !isLed) && std::ranges::all_of(gone, allows) && after.Member == int(left.size()) &&
           keepsLeader && keepsCoLeader && changesOnly(access, with(MemberFields, {"Leader", "CoLeader"}));
}
bool mayRemove(const Access& access, const std::string& id) {
    const std::string& team = access.names[0];
    return id == access.player || !isMember(access.otherBefore, id, team) ||
           (isCoLeader(access, team) && id != textOf(access.before["Leader"]));
}
/// The score is the sum of the members' levels. Any member may bring it up to date.
bool countsScore(const Access& access) {
    const std::string& team = access.names[0];
    if (!changesOnly(access, {"TeamScore"}) || !isMember(access.otherBefore, access.player, team)) return false;
    const auto ids = teamIn(access.before).memberIds();
    int64_t score = 0;
    for (const std::string& id : std::set(ids.begin(), ids.end()))
        if (isMember(access.otherBefore, id, team))
            score += numberOf(access.otherBefore(Paths::GetLBUserData(id))["ReachLevel"]);
    return numberOf(access.after["TeamScore"]) == score;
}
/// Other rules look up each member.
bool listsFew(const Access& access) {
    const size_t before = teamIn(access.before).memberIds().size(), after = teamIn(access.after).memberIds().size();
    return after <= std::max(before, size_t(TeamDetail::MaxPlayersCountForTeam));
}
/// The last member may delete the team, even if its leader has deleted the account instead of leaving.
bool isAlone(const Access& access, const std::string& teamId) {
    const auto ids = teamIn(access.otherBefore(Paths::GetLBTeamData(teamId))).memberIds();
    return isMember(access.otherBefore, access.player, teamId) && std::ranges::none_of(ids, [&](const std::string& id) {
               return id != access.player && isMember(access.otherBefore, id, teamId);
           });
}

const PublicCollection teamsArePublic(Paths::GetLBTeamPath());
const DocumentRule teams("FBLeaderBoardNew/LeaderBoard/LBTeam/*", [](const Access& access) {
    if (access.player.empty()) return false;
    const std::string& team = access.names[0];
    if (!access.before.exists()) return foundsTeam(access);
    if (!access.after.exists()) return isAlone(access, team);
    if (isLeader(access, team)) return listsFew(access);
    return (isMember(access.otherBefore, access.player, team) && changesOnly(access, {"Help", "TrmScore"})) ||
           countsScore(access) || joinsTeam(access) ||
           removesListed(access, [&](const std::string& id) { return mayRemove(access, id); });
});

Query ofTeams() { return Query(Paths::GetLBTeamPath()); }
const DocumentIndex teamsIndexes[] = {
    DocumentIndex(ofTeams().equal("TeamName", "")),
    DocumentIndex(ofTeams().orderByDescending("TeamScore")),
    DocumentIndex(ofTeams().equal("Country", "").orderByDescending("TeamScore")),
    DocumentIndex(ofTeams().less("RequiredLevel", 0).less("Member", 0).orderByDescending("TeamScore")),  // to join
    DocumentIndex(ofTeams().orderByDescending("TrmScore")),  // the opponents in a tournament
};

// ---- team chats

const DocumentRule chatRoots("FBLeaderBoardNew/LeaderBoard/LBChat/*", [](const Access& access) {
    return access.writes && !access.after.exists() && isAlone(access, access.names[0]);
});

bool isNotice(Type type) {
    return type == Type::StartNewTeamType || type == Type::JoinedTeamType || type == Type::LeaveType ||
           type == Type::ModifyTeamType || type == Type::PromoteType || type == Type::DemoteType;
}

/// True when `allows` accepts the old and the new form of each message that the commit changes. Either may be missing.
bool eachMessage(const Access& access, const auto& allows) {
    const auto changed = changedFields(access);
    return !changed.empty() && std::ranges::all_of(changed, [&](const std::string& field) {
        return allows(StoredMessage::read(access.before[field]), StoredMessage::read(access.after[field]));
    });
}

/// A member may add their own help to a request for lives, and their own claim to a gift.
bool answers(const StoredMessage& before, const StoredMessage& after, const std::string& player) {
    if (before.type != after.type) return false;
    if (before.type == Type::RequestingHeartType) {
        LifeRequest expected = LifeRequest::read(before.text);
        const LifeRequest answered = LifeRequest::read(after.text);
        if (expected.isFull() || answered.helps.empty()) return false;
        expected.addHelp(player, answered.helps.back().second);
        return answered == expected;
    }
    if (before.type == Type::CookPassType) {
        PassGift expected = PassGift::read(before.text);
        if (std::ranges::count(expected.claimers, player)) return false;
        expected.claimers.push_back(player);
        return PassGift::read(after.text) == expected;
    }
    return false;
}

/// Each message that the commit adds or changes is named by its time, and isn't too long.
bool hasFittingMessages(const Access& access) {
    return std::ranges::all_of(changedFields(access), [&](const std::string& field) {
        return !access.after.fields.has(field) ||
               (numberIn<int64_t>(field) && textOf(access.after[field]).size() <= LongestMessage &&
                StoredMessage::read(access.after[field]));
    });
}
bool senderMayWrite(const Access& access) {
    const std::string &team = access.names[0], &sender = access.names[1];
    if (isMember(access.otherBefore, sender, team)) return true;
    const bool joins = isMember(access.other, sender, team);
    const bool mayAsk = access.otherBefore(Paths::GetLBTeamData(team))["TeamType"] == "Private" &&
                        !askedToJoin(access, sender, team) && changedFields(access).size() == 1;
    return eachMessage(access, [&](const auto& before, const auto& after) {
        if (before || !after || after->text.size() > LongestNotice) return false;
        return (mayAsk && after->type == Type::RequestToJoinTeamType) ||
               (joins && (after->type == Type::JoinedTeamType || after->type == Type::StartNewTeamType));
    });
}
/// Fields are named by the time in seconds, so the oldest come first.
bool tidyMessages(Document& document, size_t bytes, const DocumentLookup&, Date now) {
    Data::Map& messages = document.fields.map();
    const bool isEarly = correctFutureTimes(messages, now), isLong = bytes > LongestOfSender;
    for (; bytes > LongestOfSender && !messages.empty(); messages.erase(messages.begin()))
        bytes -= std::min(bytes, messages.begin()->first.size() + messages.begin()->second.toJson().size());
    return isEarly || isLong;
}

bool mayUseChat(const Access& access) {
    const std::string &team = access.names[0], &sender = access.names[1];
    if (access.player.empty()) return false;
    const bool member = isMember(access.otherBefore, access.player, team);
    if (!access.writes) return member || access.player == sender;
    if (!hasFittingMessages(access)) return false;
    if (access.player == sender) return senderMayWrite(access);
    if (!member) return false;

    const bool leader = isLeader(access, team), coLeader = isCoLeader(access, team);
    const bool senderLeft = !isMember(access.otherBefore, sender, team);
    const bool senderRemoved = !senderLeft && !isMember(access.other, sender, team);
    const auto isComplete = [](const StoredMessage& message) {
        return message.type == Type::RequestingHeartType && LifeRequest::read(message.text).isCompleteForTeam();
    };
    return eachMessage(access, [&](const auto& before, const auto& after) {
        if (before && after) return !isComplete(*before) && answers(*before, *after, access.player);
        if (after)
            return isNotice(after->type) && (leader || (coLeader && senderRemoved && after->type == Type::LeaveType));
        if (leader) return true;
        return before && before->type == Type::RequestingHeartType &&
               (senderLeft || (coLeader && senderRemoved) || isComplete(*before));
    });
}
const DocumentRule chats("FBLeaderBoardNew/LeaderBoard/LBChat/*/Messages/*", mayUseChat, tidyMessages);
/// Strangers ask to join, and former members leave messages behind.
const SharedCollection chatsOfMembers("FBLeaderBoardNew/LeaderBoard/LBChat/*/Messages",
                                      [](const std::vector<std::string>& names, const DocumentLookup& look) {
                                          return listedBy(look, names[0]);
                                      });

// ---- friends

UserGameFriendsData friendsOf(const Access& access, const std::string& player) {
    const Document document = access.otherBefore(FriendDocuments::UserGameFriendDataBase() / player);
    return FriendDocuments::friends(document).value_or(UserGameFriendsData());
}
bool isFriendOf(const Access& access, const std::string& owner) {
    return friendsOf(access, owner).friendOf(access.player);
}
std::string socialIdOf(const Access& access, const std::string& player) {
    return textOf(access.otherBefore(Paths::GetLBUserData(player))["FBUserID"]);
}

/// Lives that others have given to the player.
const DocumentRule lives("FBLeaderBoardNew/LeaderBoard/LBLivesData/*", [](const Access& access) {
    const std::string& owner = access.names[0];
    const auto changed = changedFields(access);
    if (access.player.empty()) return false;
    if (access.player == owner)
        return std::ranges::none_of(changed, [&](const auto& field) { return access.after.fields.has(field); });
    if (!areTeamMates(access, access.player, owner) && !isFriendOf(access, owner)) return false;
    if (!access.writes) return true;
    const auto isMine = [&](const Data& life) { return textOf(life).starts_with(access.player + ":"); };
    const std::string& added = changed.size() == 1 ? *changed.begin() : "";
    return numberIn<int64_t>(added) && !access.before.fields.has(added) && isMine(access.after[added]) &&
           textOf(access.after[added]).size() <= LongestNotice &&
           std::ranges::count_if(access.after.fields.map(), [&](const auto& life) { return isMine(life.second); }) <=
               MostLives;
});

/// True unless the text holds more than the record that was read from it.
bool isCompact(const Data& text, const std::string& record) { return textOf(text).size() <= record.size(); }

/// Strangers' requests make room for newer ones, so that nobody can fill the list of another player.
bool removeOldestRequests(Document& document, size_t, const DocumentLookup& stored, Date) {
    auto data = FriendDocuments::friends(document);
    if (!data) return false;
    const std::string& owner = document.id();
    auto& requests = data->gameFriendRequests;
    const auto isReceived = [&](const GameFriendRequest& request) { return request.sentToUser == owner; };
    int64_t excess = std::ranges::count_if(requests, isReceived) - UserGameFriendsData::MostReceived;
    if (excess <= 0) return false;
    const std::string team = textOf(stored(Paths::GetLBUserData(owner))["TeamID"]);
    const auto mates = team.empty() ? std::vector<std::string>() : listedBy(stored, team);
    std::erase_if(requests, [&](const GameFriendRequest& request) {
        return excess > 0 && isReceived(request) && std::ranges::count(mates, request.sentFromUser) == 0 && excess--;
    });
    document.fields[FriendDocuments::DocumentGameFriendsData] = toJson(*data);
    return true;
}

/// Others may add and remove only what names themselves, and each has one request.
bool changesOwnEntries(const Access& access) {
    const std::string &me = access.player, &owner = access.names[0];
    const auto before = FriendDocuments::friends(access.before), after = FriendDocuments::friends(access.after);
    if (!before || !after || changedFields(access) != std::set<std::string>{FriendDocuments::DocumentGameFriendsData})
        return false;

    UserGameFriendsData others = *before, expected = *after;
    for (UserGameFriendsData* data : {&others, &expected}) {
        data->removeRequest({me, owner});
        data->removeRequest({owner, me});
        data->removeFriend(me);
    }
    const auto requests = [&](const UserGameFriendsData& data, const GameFriendRequest& request) {
        return std::ranges::count(data.gameFriendRequests, request);
    };
    const auto entries = std::ranges::count(after->gameFriends, me, &GameFriend::userID);
    const bool addsOwnersRequest = requests(*after, {owner, me}) > requests(*before, {owner, me});
    const bool addsFriend = after->friendOf(me) && !before->friendOf(me);
    // Anybody can write any id into the own record, so it must be the account that has signed in.
    const std::string mySocialId = socialIdOf(access, me);
    const bool hasSocialFriends = !mySocialId.empty() && access.caller.account("Facebook") == mySocialId;
    const bool wasInvited = before->hasRequest({owner, me}) || (hasSocialFriends && !socialIdOf(access, owner).empty());
    const bool fits = requests(*after, {me, owner}) <= 1 && entries <= 1 &&
                      (!addsFriend || after->gameFriends.size() <= UserGameFriendsData::MostFriends) &&
                      (entries == 0 || after->friendOf(me)->friendshipUniqueID.size() <= LongestNotice) &&
                      isCompact(access.after[FriendDocuments::DocumentGameFriendsData], toJson(*after));
    return toJson(others) == toJson(expected) && !addsOwnersRequest && (!addsFriend || wasInvited) && fits;
}

bool mayUseFriends(const Access& access) {
    if (access.player.empty()) return false;
    return !access.writes || access.player == access.names[0] || (access.after.exists() && changesOwnEntries(access));
}
const DocumentRule friends("UserGameFriendDataBase/*", mayUseFriends, removeOldestRequests);

/// Returns the messages that only `a` has.
std::vector<GameFriendChatData> missingIn(const GameFriendshipData& a, const GameFriendshipData& b) {
    const std::set<GameFriendChatData> others(b.gameFriendChatDatas.begin(), b.gameFriendChatDatas.end());
    std::vector<GameFriendChatData> missing;
    std::ranges::copy_if(a.gameFriendChatDatas, std::back_inserter(missing),
                         [&](const auto& message) { return !others.contains(message); });
    return missing;
}

/// Ignores the text, which changes when somebody answers a message.
struct ByOrigin {
    bool operator()(const GameFriendChatData& a, const GameFriendChatData& b) const {
        return std::tie(a.chatUserID, a.chatTime, a.chatMessageType) <
               std::tie(b.chatUserID, b.chatTime, b.chatMessageType);
    }
};
using MessagesByOrigin = std::set<GameFriendChatData, ByOrigin>;

bool mayChangeChat(const GameFriendshipData& before, const GameFriendshipData& after, const std::string& me) {
    if (before.friendIds != after.friendIds || before.friendshipUniqueID != after.friendshipUniqueID ||
        before.friendshipStartDateTime != after.friendshipStartDateTime ||
        before.lastSeenMessageTime.size() != after.lastSeenMessageTime.size())
        return false;
    for (size_t i = 0; i < before.friendIds.size() && i < before.lastSeenMessageTime.size(); i++)
        if (before.friendIds[i] != me && before.lastSeenMessageTime[i] != after.lastSeenMessageTime[i]) return false;

    const auto removed = missingIn(before, after), added = missingIn(after, before);
    const MessagesByOrigin oldForms(removed.begin(), removed.end()), newForms(added.begin(), added.end());
    const auto isHelp = [&](const GameFriendChatData& old, const GameFriendChatData& now) {
        return answers({old.type(), old.chatMessage}, {now.type(), now.chatMessage}, me);
    };
    const bool mayAdd = std::ranges::all_of(added, [&](const auto& now) {
        if (now.chatMessage.size() > LongestMessage) return false;
        const auto old = oldForms.find(now);
        return now.chatUserID == me || (old != oldForms.end() && isHelp(*old, now));
    });
    const auto& chat = before.gameFriendChatDatas;
    const bool isLong = after.gameFriendChatDatas.size() >= GameFriendshipData::LongestChat;
    const std::set<GameFriendChatData> oldest(chat.begin(), chat.begin() + int64_t(removed.size()));
    const bool mayRemove = std::ranges::all_of(removed, [&](const auto& old) {
        const auto now = newForms.find(old);
        return old.chatUserID == me || (old.type() == Type::HelpType && old.chatMessage == me) ||
               (isLong && oldest.contains(old)) || (now != newForms.end() && isHelp(old, *now));
    });
    return mayAdd && mayRemove;
}

/// A new chat has two friends, and a message can't hide in the other fields.
bool isFittingChat(const GameFriendshipData& chat, const Data& text) {
    GameFriendshipData withoutMessages = chat;
    withoutMessages.gameFriendChatDatas.clear();
    return toJson(withoutMessages).size() <= LongestNotice && isCompact(text, toJson(chat)) &&
           std::ranges::all_of(chat.gameFriendChatDatas,
                               [](const auto& message) { return message.chatMessage.size() <= LongestMessage; });
}

bool tidyPrivateChat(Document& document, size_t bytes, const DocumentLookup&, Date now) {
    Data& text = document.fields[FriendDocuments::DocumentGameFriendShipData];
    auto chat = fromJson<GameFriendshipData>(text.text());
    if (!correctFutureTimes(chat, now) && bytes <= GameFriendshipData::LongestText) return false;
    auto& messages = chat.gameFriendChatDatas;
    auto kept = messages.begin();
    for (; bytes > GameFriendshipData::LongestText && kept != messages.end(); ++kept)
        bytes -= std::min(bytes, toJson(*kept).size());
    messages.erase(messages.begin(), kept);
    text = toJson(chat);
    return true;
}

bool mayUseFriendship(const Access& access) {
    const auto before = FriendDocuments::friendship(access.before);
    const auto isMine = [&](const auto& data) { return data && data->hasFriend(access.player); };
    if (access.player.empty()) return false;
    if (!access.writes) return !access.before.exists() || isMine(before);
    const auto after = FriendDocuments::friendship(access.after);
    const char* const field = FriendDocuments::DocumentGameFriendShipData;
    const Data& text = access.after[field];
    if (access.after.exists() && !std::ranges::includes(std::set<std::string>{field}, changedFields(access)))
        return false;
    if (!access.before.exists()) return isMine(after) && isFittingChat(*after, text);
    return isMine(before) && (!access.after.exists() || (after && mayChangeChat(*before, *after, access.player) &&
                                                         isCompact(text, toJson(*after))));
}
const DocumentRule friendships("UserGameFriendshipDataBase/*", mayUseFriendship, tidyPrivateChat);

const DocumentRule jackpot("FBLeaderBoardNew/SpinRootData", [](const Access& access) {
    return !access.writes || (!access.player.empty() && access.after["UserId"] == access.player &&
                              access.after.fields.toJson().size() <= LongestNotice);
});

}  // namespace
}  // namespace vantorel
