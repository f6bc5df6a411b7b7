// The player's friends, requests and private chats, kept up to date while the game runs:
//
//     auto& friends = state<GameFriendsManager>();
//     if (co_await friends.SendFriendRequest(player->ID)) button->text = "Sent";
//     friends.onGameFriendsDataChanged.listen(*this, [this] { refresh(); });
//
// Each change is one commit, so it happens for both players or for none. It answers whether it has happened. When a
// list is full, it shows a toast.
#pragma once
#include <functional>
#include <map>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "engine/scene/routine.h"
#include "records/documents/documents.h"
#include "records/players/friends_records.h"
#include "social/data/chat_loading.h"

namespace vantorel {

/// state<GameFriendsManager>(). It loads the friends of each player who signs in.
class GameFriendsManager : public Mortal {
public:
    static constexpr int MostFriends = UserGameFriendsData::MostFriends;
    static constexpr float heartRequestRestTimeInMinutes = 30;  // between two requests for a life

    /// Starts to listen, unless it does. The signal sign-in handlers and screens call it.
    void InitializeGameFriendsManagerData();
    void ClearManagerData();
    bool isInitialized = false;  // the friends document has arrived, so the data below can be trusted
    bool isLoading() const { return !isInitialized || loadingPlayers_ > 0; }  // friends are on their way
    ChatLoading loading(const std::string& friendshipId) const;
    /// A long chat begins with its newest messages. While it is open, call this after each change to load all others.
    void loadOlderMessages(const std::string& friendshipId);

    UserGameFriendsData userGameFriendsData;
    std::vector<GameFriendshipData> myGameFriendshipsData;

    Signal<> onGameFriendsDataChanged;                   // friends or requests
    Signal<> onGameFriendshipDataChanged;                // a chat
    Signal<> onGameFriendshipDataRemoved;                // somebody is no longer a friend
    Signal<const GameFriendRequest&> onRequestReceived;  // the first of each player
    /// The same requests. The map takes them out to show a card, so those of a level wait here.
    std::vector<GameFriendRequest> newRequests;
    std::set<std::string> invited;  // the playmates whom the open list "Invite to your team" shows as invited

    // ---- queries

    bool IsUserFriend(const std::string& userId) const { return userGameFriendsData.friendOf(userId); }
    bool IsAlreadyRequestSent(const std::string& userId) const;  // by the player
    bool IsUserRequested(const std::string& userId) const;       // has asked the player
    int GetRequestToRespondCount() const;  // without those of players who have deleted their data, which nobody sees
    bool HasPendingRequest() const { return GetRequestToRespondCount() > 0; }
    /// These return null if there is none. The record stays valid until the next signal.
    const GameFriendshipData* GetGameFriendshipDataWithUser(const std::string& userId) const;
    const GameFriendshipData* GetGameFriendshipDataWithFriendShipId(const std::string& id) const;
    int unreadMessages() const;                           // in the chats that can be opened
    int unreadMessages(const GameFriendshipData&) const;  // that the chat shows

    // ---- friends

    Answer<bool> SendFriendRequest(const std::string& userID);
    Answer<bool> AcceptGameFriendRequest(const std::string& sentFromUserId);
    /// Removes the request, whoever has sent it.
    Answer<bool> DeleteGameFriendRequest(const std::string& otherUserId);
    /// Makes a friend of the social network a friend at once.
    Answer<bool> AddNewGameFriend(const std::string& friendUserID);
    Answer<bool> RemoveFriend(const std::string& userId);  // and the chat
    /// Removes all friends and requests, because the account ends.
    static Routine endAllFriendships(std::string playerId);

    // ---- private chats

    /// With a playmate, it fails when the chat is somebody else's by now. `seen` is the time of the newest message that
    /// the player has seen.
    Answer<bool> SendChatToGameFriend(const std::string& friendshipId, MessageType, const std::string& text,
                                      const std::string& playmate = "", int64_t seen = 0);
    Answer<bool> SendTeamInviteToFriend(const std::string& userID);
    /// Stores that the player has seen all messages.
    Answer<bool> markChatRead(const std::string& friendshipId);
    /// Sends a life to the friend who has asked for it, and notes it in the request.
    Answer<bool> helpFriend(const std::string& friendshipId, const GameFriendChatData& request);

private:
    struct ChatChange {
        const char* operation;
        std::string friendshipId;
        std::function<bool(GameFriendshipData&)> change;  // returns whether it has changed anything
        FieldValues added = {};                           // the same for addToChat
        std::string livesFor = {};                        // a player who also gets a life
        std::string playmate = {};                        // if set, only in the chat with this one
    };
    Answer<bool> changeChat(const ChatChange&);
    /// Sends only what is added. When that is refused, it writes the whole chat: the server may be an earlier one, or
    /// the playmate has just changed the request that this answers.
    Answer<bool> addToChat(const ChatChange&);
    Answer<bool> becomeFriends(const std::string& other, bool needsRequest);
    void receiveFriends(const Snapshot&);
    void receiveFriendship(const std::string& id, const Snapshot&);
    void followFriendships();

    std::string player_;  // whose friends these are
    Listening friends_;
    Document friendsDocument_;                                    // as last received
    std::map<std::string, std::function<void(bool)>> loadOlder_;  // for each chat that isn't complete
    std::set<std::string> missing_;    // the chats that don't exist, although a friend names them
    std::vector<std::string> listed_;  // the players in the latest list
    int loadingPlayers_ = 0;
    bool isLoadingPlayers_ = false;
    int acceptances_ = 0, finishedAcceptances_ = 0;               // they take turns
    std::vector<std::pair<std::string, Answer<bool>>> rejected_;  // whose requests are still to be removed
    bool isRejecting_ = false;
    std::map<std::string, Listening> friendships_;  // by the friendship's id
};

}  // namespace vantorel
