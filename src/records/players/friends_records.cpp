/*
 * Looks up and changes the entries in a player's lists of friends and requests, and keeps the
 * private chat of two friends. Both records lie as JSON text in one field of a document, and a
 * text that can't be read gives no record instead of a DataError. Reading a friendship also merges
 * what was written into separate fields: first the reading marks, then a message, then an answer.
 * How far a friend has read is kept as the time of a message, so a message that is added gets a
 * time that no other in the chat has.
 */
#include "records/players/friends_records.h"

#include <algorithm>
#include <iterator>
#include <limits>
#include <ranges>
#include <set>

#include "engine/base/work_meter.h"

namespace vantorel {
namespace {

/// Ends the reading of an endless list. Earlier servers let players store any list of their own, and a commit of
/// somebody whom it names reads it many times.
class ListMeter : public engine::WorkMeter {
    void onWork(size_t values) override {
        countOutside(values);
        // The check comes before the subtraction because left_ is unsigned: with 10 left, taking
        // off 11 would wrap round to a huge number. As a DataError, this ends up in recordIn as an
        // empty result.
        if (values > left_) throw DataError("no game writes such a long list");
        left_ -= values;
    }
    size_t left_ = 5'000;  // games write up to 600
};

// Gives nothing for a field that isn't text, is empty or can't be read as the record. Exceptions
// other than DataError pass through to the caller.
template <class Record>
std::optional<Record> recordIn(const Data& text) {
    if (!text.isText() || text.text().empty()) return {};
    try {
        return fromJson<Record>(text.text());
    } catch (const DataError&) {
        return {};
    }
}

}  // namespace

// The direction counts: a request from A to B isn't found by one from B to A.
bool UserGameFriendsData::hasRequest(const GameFriendRequest& request) const {
    return std::ranges::find(gameFriendRequests, request) != gameFriendRequests.end();
}
// Removes all equal entries. The argument must not refer to an element of this list, since erasing
// moves elements while it is still being compared.
void UserGameFriendsData::removeRequest(const GameFriendRequest& request) { std::erase(gameFriendRequests, request); }
// The pointer leads into gameFriends and holds only until that list changes.
const GameFriend* UserGameFriendsData::friendOf(const std::string& userId) const {
    const auto found = std::ranges::find(gameFriends, userId, &GameFriend::userID);
    return found == gameFriends.end() ? nullptr : &*found;
}
bool UserGameFriendsData::hasFriendship(const std::string& friendshipId) const {
    return std::ranges::find(gameFriends, friendshipId, &GameFriend::friendshipUniqueID) != gameFriends.end();
}
void UserGameFriendsData::removeFriend(const std::string& userId) {
    std::erase_if(gameFriends, [&](const GameFriend& each) { return each.userID == userId; });
}

bool GameFriendChatData::IsSenderEqual(const GameFriendChatData& other) const {
    return chatUserID == other.chatUserID && chatTime == other.chatTime && chatMessageType == other.chatMessageType;
}

bool GameFriendshipData::hasFriend(const std::string& userId) const {
    return std::ranges::find(friendIds, userId) != friendIds.end();
}

// The message goes to the end even if its time is earlier than the last one's, so the times in a
// chat need not rise. In a chat with the times 100, 101 and 105, a new message of 100 gets 102 and
// stands after 105.
void GameFriendshipData::add(GameFriendChatData message) {
    auto& chat = gameFriendChatDatas;
    // The open chat marks what it shows. Other words may have come while this message was on its way.
    const bool leavesUnread = GetNewMessagesCount(message.chatUserID) > 0;
    // The loop below passes at most as many taken times as the chat has messages. Starting at
    // least that far below the maximum keeps the increment from overflowing.
    message.chatTime = std::min(message.chatTime, std::numeric_limits<int64_t>::max() - std::ssize(chat));
    while (std::ranges::count(chat, message.chatTime, &GameFriendChatData::chatTime)) message.chatTime++;
    chat.push_back(message);
    if (chat.size() > LongestChat) chat.erase(chat.begin(), chat.end() - LongestChat);
    // This has to follow the insertion, because a time that no message has is ignored. If the
    // sender had unread messages, her mark stays where it is, or they would count as read too.
    if (!leavesUnread) OnSetLastSeenMessage(message.chatUserID, message.chatTime);
}

// The pointer holds only until the chat changes, since add() can move or drop messages.
GameFriendChatData* GameFriendshipData::find(const GameFriendChatData& message) {
    const auto found =
        std::ranges::find_if(gameFriendChatDatas, [&](const auto& each) { return each.IsSenderEqual(message); });
    return found == gameFriendChatDatas.end() ? nullptr : &*found;
}

// Walks both chats in parallel, and each search goes on behind the last match. With A, B, C
// earlier and B, C, D now, the result is B, C, null. Once a message isn't found, all later ones
// get null too. The pointers lead into the earlier chat, which has to outlive them.
std::vector<const GameFriendChatData*> GameFriendshipData::messagesIn(const GameFriendshipData& earlier) const {
    std::vector<const GameFriendChatData*> found;
    auto next = earlier.gameFriendChatDatas.begin();
    for (const GameFriendChatData& message : gameFriendChatDatas) {
        next = std::find_if(next, earlier.gameFriendChatDatas.end(),
                            [&](const GameFriendChatData& each) { return each.IsSenderEqual(message); });
        found.push_back(next == earlier.gameFriendChatDatas.end() ? nullptr : &*next++);
    }
    return found;
}

// The two lists belong together by position. An id that isn't in friendIds gets the index behind
// the last one, which the bounds check turns into 0 when both lists are equally long.
int64_t GameFriendshipData::lastSeenBy(const std::string& userID) const {
    const auto place = size_t(std::ranges::find(friendIds, userID) - friendIds.begin());
    return place < lastSeenMessageTime.size() ? lastSeenMessageTime[place] : 0;
}

// Counts the messages of both friends behind the mark. With the times 100, 101, 102, 103 and a
// mark of 101, the search from the newest end finds it at index 2, so two are new.
int GameFriendshipData::GetNewMessagesCount(const std::string& userID) const {
    const auto& chat = gameFriendChatDatas;
    const int64_t lastSeen = lastSeenBy(userID);
    if (lastSeen == 0) return int(chat.size());
    // A dishonest friend may have given several messages the same time.
    const auto newestFirst = chat | std::views::reverse;
    auto seen = std::ranges::find(newestFirst, lastSeen, &GameFriendChatData::chatTime);
    // The nearest older message then takes the place of the mark. If there is none, the whole chat
    // counts as new.
    if (seen == newestFirst.end())  // a full chat has lost it
        seen = std::ranges::find_if(newestFirst, [&](const auto& each) { return each.chatTime < lastSeen; });
    return int(seen - newestFirst.begin());
}

// This can also move the mark back, since it doesn't look at the old one. A caller that must not
// do so has to compare first.
void GameFriendshipData::OnSetLastSeenMessage(const std::string& userId, int64_t messageTime) {
    const auto place = size_t(std::ranges::find(friendIds, userId) - friendIds.begin());
    const bool exists = std::ranges::count(gameFriendChatDatas, messageTime, &GameFriendChatData::chatTime) > 0;
    if (exists && place < lastSeenMessageTime.size()) lastSeenMessageTime[place] = messageTime;
}
void GameFriendshipData::OnGameFriendsShipDataChatVisited(const std::string& userID) {
    if (!gameFriendChatDatas.empty()) OnSetLastSeenMessage(userID, gameFriendChatDatas.back().chatTime);
}

std::optional<UserGameFriendsData> FriendDocuments::friends(const Document& document) {
    if (!document.exists()) return UserGameFriendsData();
    const ListMeter meter;
    auto data = recordIn<UserGameFriendsData>(document[DocumentGameFriendsData]);
    std::set<std::string> known;
    // Inserting fails for an id that has come before, so the first of several entries for a player
    // stays.
    if (data) std::erase_if(data->gameFriends, [&](const auto& each) { return !known.insert(each.userID).second; });
    return data;
}
std::optional<GameFriendshipData> FriendDocuments::friendship(const Document& document) {
    auto data = recordIn<GameFriendshipData>(document[DocumentGameFriendShipData]);
    if (!data) return data;
    // There has to be a place for each of the two friends, because marks without one are ignored.
    if (data->lastSeenMessageTime.empty()) data->lastSeenMessageTime = {0, 0};
    // The marks come before the message because add() moves the sender's mark only if nothing is
    // unread. With messages of 100 and 101, a mark of 100, an added mark of 101 and a new message
    // of 105, her mark ends at 105. In the other order it would stop at 101, and her own message
    // would count as new.
    if (document.fields.has(AddedLastSeen))
        for (const auto& [player, time] : document[AddedLastSeen].map())
            // A message may have waited while the open chat has marked later ones.
            if (!document.fields.has(AddedMessage) || time.asInt() > data->lastSeenBy(player))
                data->OnSetLastSeenMessage(player, time.asInt());
    if (document.fields.has(AddedMessage)) {
        const auto message = recordIn<GameFriendChatData>(document[AddedMessage]);
        if (!message) return {};
        data->add(*message);
    }
    // Only the text is taken over, since sender, time and type are what the request was found by.
    // If the chat no longer has the request, the whole friendship counts as unreadable.
    if (document.fields.has(AddedAnswer)) {
        const auto answered = recordIn<GameFriendChatData>(document[AddedAnswer]);
        GameFriendChatData* const request = answered ? data->find(*answered) : nullptr;
        if (!request) return {};
        request->chatMessage = answered->chatMessage;
    }
    return data;
}
FieldValues FriendDocuments::fields(const UserGameFriendsData& data) {
    return {{DocumentGameFriendsData, toJson(data)}};
}
FieldValues FriendDocuments::fields(const GameFriendshipData& data) {
    return {{DocumentGameFriendShipData, toJson(data)}};
}
FieldValues FriendDocuments::added(const GameFriendChatData& message) { return {{AddedMessage, toJson(message)}}; }
FieldValues FriendDocuments::addedAnswer(const GameFriendChatData& answered) {
    return {{AddedAnswer, toJson(answered)}};
}
// This field is a map from the player to the time and not JSON text like the others, so
// friendship() reads it without recordIn.
FieldValues FriendDocuments::addedLastSeen(const std::string& player, int64_t messageTime) {
    return {{AddedLastSeen, Data::Map{{player, messageTime}}}};
}

}  // namespace vantorel
