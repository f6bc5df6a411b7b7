// Friend requests, friendships and private chats, and the documents that hold them.
#pragma once
#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/data/describe.h"
#include "records/chat/message_types_class.h"
#include "records/documents/documents.h"

namespace vantorel {

struct GameFriendRequest {
    std::string sentFromUser, sentToUser;
    int64_t requestDateTime = 0;  // in Unix seconds, like all times here
    RECORD(GameFriendRequest, sentFromUser, sentToUser, requestDateTime)

    /// The time doesn't matter.
    bool operator==(const GameFriendRequest& other) const {
        return sentFromUser == other.sentFromUser && sentToUser == other.sentToUser;
    }
};

struct GameFriend {
    std::string userID;
    std::string friendshipUniqueID;  // of the document with the private chat
    RECORD(GameFriend, userID, friendshipUniqueID)

    bool operator==(const GameFriend&) const = default;
};

/// What a player's friends document holds: each request is also in the other player's, and so is each friendship.
struct UserGameFriendsData {
    static constexpr int MostFriends = 50;
    /// Requests. The oldest that a stranger has sent makes room for the next. Together these are fewer than 100,
    /// because earlier games send none to a player with that many.
    static constexpr int MostReceived = 50, MostSent = 49;

    std::vector<GameFriendRequest> gameFriendRequests;  // sent and received
    std::vector<GameFriend> gameFriends;
    RECORD(UserGameFriendsData, gameFriendRequests, gameFriends)

    bool hasRequest(const GameFriendRequest&) const;
    void removeRequest(const GameFriendRequest&);
    const GameFriend* friendOf(const std::string& userId) const;  // null when they aren't friends
    bool hasFriendship(const std::string& friendshipId) const;
    void removeFriend(const std::string& userId);
};

struct GameFriendChatData {
    std::string chatUserID;  // the sender
    int64_t chatTime = 0;
    int chatMessageType = 0;  // a MessageType
    std::string chatMessage;
    RECORD(GameFriendChatData, chatUserID, chatTime, chatMessageType, chatMessage)

    MessageType type() const { return MessageType(chatMessageType); }
    auto operator<=>(const GameFriendChatData&) const = default;
    /// The same message, even if its text has changed since, such as that of a request for lives.
    bool IsSenderEqual(const GameFriendChatData&) const;
};

struct GameFriendshipData {
    // Older messages are dropped.
    static constexpr size_t LongestChat = 500, LongestText = 250'000;  // messages, and bytes as JSON

    std::string friendshipUniqueID;
    std::vector<std::string> friendIds;  // the one who asked, and the one who accepted
    int64_t friendshipStartDateTime = 0;
    std::vector<GameFriendChatData> gameFriendChatDatas;  // the newest last
    std::vector<int64_t> lastSeenMessageTime;             // for each of friendIds; 0 when nothing was read
    RECORD(GameFriendshipData, friendshipUniqueID, friendIds, friendshipStartDateTime, gameFriendChatDatas,
           lastSeenMessageTime)

    bool hasFriend(const std::string& userId) const;
    void add(GameFriendChatData);                         // in the next free second
    GameFriendChatData* find(const GameFriendChatData&);  // by sender, time and type; null if there is none
    /// Returns what each message was in an earlier version of the chat. New ones, at the end, were null.
    std::vector<const GameFriendChatData*> messagesIn(const GameFriendshipData& earlier) const;
    int64_t lastSeenBy(const std::string& userID) const;  // a message's time, or 0
    int GetNewMessagesCount(const std::string& userID) const;
    /// Does nothing if there is no message of that time.
    void OnSetLastSeenMessage(const std::string& userId, int64_t messageTime);
    void OnGameFriendsShipDataChatVisited(const std::string& userID);  // has seen the whole chat
};

struct FriendDocuments {
    static CollectionPath UserGameFriendDataBase() { return CollectionPath("UserGameFriendDataBase"); }
    static CollectionPath UserGameFriendshipDataBase() { return CollectionPath("UserGameFriendshipDataBase"); }
    static constexpr const char* DocumentGameFriendsData = "UserGameFriendsData";
    static constexpr const char* DocumentGameFriendShipData = "UserGameFriendShipData";
    // The chat is one long text. So a game writes a message, the answer to one, or how far a player has read, into a
    // field of its own, and the store puts it into the chat. Servers of earlier versions refuse these fields.
    static constexpr const char* AddedMessage = "AddedMessage";
    static constexpr const char* AddedAnswer = "AddedAnswer";
    static constexpr const char* AddedLastSeen = "AddedLastSeen";
    static constexpr std::array AddedFields{AddedMessage, AddedAnswer, AddedLastSeen};

    /// A missing document gives an empty record. An unreadable one gives nothing, and so does one that is far longer
    /// than games write it. Each playmate is in the record once.
    static std::optional<UserGameFriendsData> friends(const Document&);
    /// A missing or unreadable document gives nothing. What was added is part of the chat.
    static std::optional<GameFriendshipData> friendship(const Document&);

    static FieldValues fields(const UserGameFriendsData&);
    static FieldValues fields(const GameFriendshipData&);
    static FieldValues added(const GameFriendChatData&);
    static FieldValues addedAnswer(const GameFriendChatData& answered);  // the request with its new text
    static FieldValues addedLastSeen(const std::string& player, int64_t messageTime);
};

}  // namespace vantorel
