/*
 * Mirrors one player's friends, requests and private chats from the store, and builds the changes
 * to them. InitializeGameFriendsManagerData listens to the player's own list; each snapshot of it
 * decides which chats get a listener of their own and which players have to be loaded before the
 * signals are raised. Queries read this mirrored state, while changes leave it as it is and go to
 * the documents as batches, so their effect shows when the listeners report it. Work that has to
 * outlast a change of player copies player_ at its start, because signing out clears it.
 */
#include "social/friends/game_friends_manager.h"

#include <algorithm>
#include <span>
#include <utility>

#include "accounts/identity/identity.h"
#include "connection/cloud.h"
#include "core/game_utilities.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "engine/input/recent_buttons.h"
#include "records/chat/chat_payloads.h"
#include "records/documents/document_paths.h"
#include "records/teams/team_detail.h"
#include "social/data/all_users.h"
#include "social/data/all_users_listener.h"
#include "social/data/api_handler.h"
#include "social/data/current_user.h"
#include "social/data/document_changes.h"
#include "social/data/load_team_users_from_firebase.h"
#include "social/data/user_manager.h"
#include "social/teams/chat/shown_messages.h"
#include "social/teams/lives_mail.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {
namespace {

// isFirstRequest completes this key with the receiver's id, so several players on one device have
// lists of their own.
SAVE_KEYS(AnnouncedPlaymates)

constexpr double RetryInterval = 3;  // real seconds

// One document holds a player's friends and requests together. So a request can turn into a friend
// in a single write to each list.
DocumentPath friendsOf(const std::string& player) { return FriendDocuments::UserGameFriendDataBase() / player; }
// The id comes from a list entry and may give no usable path. followFriendships and partFrom test
// for that before they use it.
DocumentPath friendship(const std::string& id) { return FriendDocuments::UserGameFriendshipDataBase() / id; }

// Joins 12 digits of time, 2 of hundredths and 5 random ones to 19 characters. Two ids could still
// be equal, so becomeFriends refuses when a chat with the new id exists.
std::string newFriendshipId() {
    const Date now = GameUtilities::Now();
    // The ticks within the second, divided by those of a hundredth, give 0 to 99. Adding 100 and
    // cutting off the first digit keeps a leading zero: 7 becomes 107 and then "07".
    const int hundredths = int(now.ticks % Span::Second / (Span::Second / 100));
    std::string digits = std::to_string(100 + hundredths).substr(1);
    return now.text("yyMMddHHmmss") + digits + std::to_string(game().random.range(10000, 99999));
}

// Tells the player about a full list as a side effect, whichever of the two lists it is.
// becomeFriends therefore asks this after its other conditions, and stops at the first full list,
// so one attempt shows one message.
bool hasRoom(const UserGameFriendsData& data) {
    const bool room = int(data.gameFriends.size()) < GameFriendsManager::MostFriends;
    if (!room) ToastMessageController::ShowToastMessage("The list of playmates is full!");
    return room;
}

/// The oldest requests make room for a new one. Otherwise, a player whom many don't answer could ask nobody any more.
/// The store takes them off the other players' lists.
void withdrawOldest(UserGameFriendsData& data, const std::string& me) {
    auto& requests = data.gameFriendRequests;
    // The added 1 stands for the request that the caller is about to append. With MostSent
    // requests already sent the result is 1, and with fewer it is zero or negative, which removes
    // nothing.
    int64_t excess =
        std::ranges::count(requests, me, &GameFriendRequest::sentFromUser) + 1 - UserGameFriendsData::MostSent;
    // New requests are appended, so going from the front meets the oldest first. Requests from
    // others don't lower the count, because the sender is compared before it is decremented.
    std::erase_if(requests,
                  [&](const GameFriendRequest& each) { return excess > 0 && each.sentFromUser == me && excess-- > 0; });
}

/// Removes the requests between a player and others, whoever has sent them.
Answer<bool> removeRequests(const std::string& me, const std::vector<std::string>& others) {
    constexpr int MostAttempts = 2;  // the others can change their lists all the time
    // Gives no batch when none of the lists holds such a request. It finds the player's own list
    // by its id and not by its position, so it also works for the second call below, which passes
    // that list alone.
    const auto remove = [me, others](const std::vector<Document>& lists) -> std::optional<Batch> {
        Batch batch;
        for (const Document& document : lists) {
            if (document.id() != me) batch.dependsOn(document.path, {});  // who asks again is rejected, too
            // A list that can't be read is skipped, and the others are still changed.
            auto data = FriendDocuments::friends(document);
            if (!data) continue;
            const size_t before = data->gameFriendRequests.size();
            for (const std::string& other : others) {
                // Both directions are removed, because two players can have asked each other at
                // the same moment.
                data->removeRequest({me, other});
                data->removeRequest({other, me});
            }
            // Removing can only shorten the list, so the same size means that nothing has to be
            // written.
            if (data->gameFriendRequests.size() != before) batch.merge(document.path, FriendDocuments::fields(*data));
        }
        return batch.writes.empty() ? std::nullopt : std::optional(batch);
    };
    std::vector<DocumentPath> paths{friendsOf(me)};
    for (const std::string& other : others) paths.push_back(friendsOf(other));
    Answer<bool> done;
    run(lastingHost(), [=]() -> Routine {
        // The count is shared by pointer, because it has to survive from one call of the lambda to
        // the next when the change starts again.
        const auto attempts = std::make_shared<int>(0);
        bool isDone = co_await changeDocuments("DeleteGameFriendRequest", paths, [=](const auto& lists) {
            return ++*attempts > MostAttempts ? std::nullopt : remove(lists);
        });
        // This second try depends on no other player's document, so their changes can't hold it
        // up.
        if (!isDone)  // the store takes the requests off the other lists
            isDone = co_await changeDocuments("DeleteRequestFromOwnList", {friendsOf(me)}, remove);
        done.give(isDone);
    });
    return done;
}

/// Whether this is the private chat of the two players. An entry may name any other.
bool isChatOf(const Document& document, const std::string& a, const std::string& b) {
    // The document has to name itself by its own id and have exactly these two members. A chat
    // with a third member is refused even if both players are in it.
    const auto chat = FriendDocuments::friendship(document);
    return chat && chat->friendshipUniqueID == document.id() && chat->friendIds.size() == 2 && chat->hasFriend(a) &&
           chat->hasFriend(b);
}

/// Another playmate, who knows the id of an ended chat, can give it to a new one.
bool isWith(const UserGameFriendsData& list, const std::string& chat, const std::string& playmate) {
    // Compares the chat's id in the entry of just this playmate. hasFriendship would also accept
    // the id beside another one.
    const GameFriend* const entry = list.friendOf(playmate);
    return entry && entry->friendshipUniqueID == chat;
}

/// Removes friends and the requests between them and the list's owner.
void removeFrom(Batch& batch, const Document& list, const std::vector<std::string>& others) {
    auto data = FriendDocuments::friends(list);
    if (!data) return;
    // Friends and requests can both change here, so the whole list is compared as text. An
    // unchanged list adds no write, which partFrom takes as a sign that there is nothing to do.
    const std::string before = toJson(*data);
    for (const std::string& other : others) {
        data->removeFriend(other);
        data->removeRequest({list.id(), other});
        data->removeRequest({other, list.id()});
    }
    if (toJson(*data) != before) batch.merge(list.path, FriendDocuments::fields(*data));
}

/// Removes friends from both lists, with their chats. It doesn't matter whether a chat changes meanwhile, or a friend
/// who writes all the time would stay.
Answer<bool> partFrom(const std::string& me, std::vector<GameFriend> entries) {
    Answer<bool> done;
    run(lastingHost(), [=]() -> Routine {
        std::vector<DocumentPath> paths{friendsOf(me)}, chats;
        std::vector<std::string> others;
        for (const auto& [other, chatId] : entries) {
            others.push_back(other);
            paths.push_back(friendsOf(other));
            // An entry without a usable chat is still removed from both lists; there is just no
            // chat to delete.
            const DocumentPath chat = friendship(chatId);
            if (!chat) continue;
            // The loaded chat spares a read. If it is absent or has another id, the document
            // itself has to show that it belongs to these two, or it stays.
            const auto* const shown = state<GameFriendsManager>().GetGameFriendshipDataWithUser(other);
            bool isOurs = shown && shown->friendshipUniqueID == chatId;
            if (!isOurs) isOurs = isChatOf((co_await documents()->get(chat)).value, me, other);
            if (isOurs) chats.push_back(chat);
        }
        bool isDone = co_await changeDocuments("RemoveFriend", paths, [=](const auto& found) -> std::optional<Batch> {
            Batch batch;
            removeFrom(batch, found[0], others);
            // If the player's own list names none of them any more, the friends' lists and the
            // chats are left alone too.
            if (batch.writes.empty()) return {};
            for (const Document& list : std::span(found).subspan(1)) removeFrom(batch, list, {me});
            // This is read from the document as it was found, so the entries removed above are
            // still in it. A chat is deleted only if the list still names it at the moment of the
            // change.
            const auto mine = FriendDocuments::friends(found[0]);
            for (const DocumentPath& chat : chats)
                if (mine && mine->hasFriendship(chat.id())) batch.remove(chat);
            return batch;
        });
        // Changes the player's own list alone, without the chats and the friends' lists.
        if (!isDone)  // a friend who changes the own list all the time can't prevent that the store does the rest
            isDone = co_await changeDocuments("RemoveFriendFromOwnList", {friendsOf(me)}, [=](const auto& found) {
                Batch batch;
                removeFrom(batch, found[0], others);
                return batch.writes.empty() ? std::nullopt : std::optional(std::move(batch));
            });
        done.give(isDone);
    });
    return done;
}

/// After an interruption, only the newest messages of a long chat come again. Adds those before them, if they are
/// known. Returns whether they are still right: a request for a life may have been answered.
bool addOlder(GameFriendshipData& newest, const GameFriendshipData& known) {
    auto& chat = newest.gameFriendChatDatas;
    const auto& earlier = known.gameFriendChatDatas;
    // Looks for the oldest of the new messages among the known ones. With 1 to 5 known and 4 to 6
    // received, it stops at 4, and 1 to 3 are put in front, which gives 1 to 6. Without such an
    // overlap, or with an empty chat, nothing is added, because there could be a gap.
    const auto first = std::ranges::find_if(
        earlier, [&](const auto& each) { return !chat.empty() && each.IsSenderEqual(chat.front()); });
    if (first == earlier.end()) return false;
    // An open request among the older messages may have got its life meanwhile. The older messages
    // are added nevertheless, but the answer false makes receiveFriendship load them again.
    const bool isRight = std::none_of(earlier.begin(), first, [](const GameFriendChatData& each) {
        return each.type() == MessageType::RequestingHeartType && !LifeRequest::read(each.chatMessage).isFull();
    });
    chat.insert(chat.begin(), earlier.begin(), first);
    // Joining can exceed the limit, and then the oldest messages go.
    if (chat.size() > GameFriendshipData::LongestChat)
        chat.erase(chat.begin(), chat.end() - GameFriendshipData::LongestChat);
    return isRight;
}

/// Returns false for a player who has asked before. A stranger who asks again after each rejection, perhaps with an
/// insult as the own name, is only in the list of requests then, and opens no card on the map.
bool isFirstRequest(const GameFriendRequest& request) {
    // When a 101st player asks, the one recorded first is forgotten and would count as new again.
    constexpr size_t MostKept = 100;
    const std::string key = keyForStore(AnnouncedPlaymates + ("_" + request.sentToUser));
    std::vector<std::string> known = splitIds(SPrefs::GetString(key));
    if (std::ranges::count(known, request.sentFromUser) > 0) return false;
    known.push_back(request.sentFromUser);
    if (known.size() > MostKept) known.erase(known.begin());
    SPrefs::SetString(key, joinIds(known));
    return true;
}

}  // namespace

// ---- following the documents

void GameFriendsManager::InitializeGameFriendsManagerData() {
    // Can be called again at any time: with the same player and a running listener it does
    // nothing. For another player it starts from an empty state.
    const std::string me = Identity::saveId();
    if (isSocialOff() || !Identity::isSignedIn() || me.empty() || (player_ == me && friends_)) return;
    // Has to come before the next line, because it empties player_. The listener's handler then
    // compares everything with the new player.
    ClearManagerData();
    player_ = me;
    friends_ = documents()->listen(Query(friendsOf(me)), [self = Ref(this)](const Snapshot& snapshot) {
        if (self) self->receiveFriends(snapshot);
    });
}

// loadingPlayers_ isn't reset here. The routines in receiveFriends that have raised it lower it
// themselves when they notice that the player has changed.
void GameFriendsManager::ClearManagerData() {
    player_.clear();
    isInitialized = isLoadingPlayers_ = false;
    friends_.stop();
    friendships_.clear();
    friendsDocument_ = {};
    loadOlder_.clear();
    missing_.clear();
    userGameFriendsData = {};
    myGameFriendshipsData.clear();
    newRequests.clear();
    // The queue is emptied before the answers are given, so whoever reacts to one by rejecting
    // again doesn't change the list in this loop. Rejections that are already being sent aren't in
    // it and get their real result.
    for (const auto& [other, answer] : std::exchange(rejected_, {})) answer.give(false);
    // Raised last, so that listeners already find the empty state.
    onGameFriendsDataChanged.raise();
    onGameFriendshipDataRemoved.raise();
}

void GameFriendsManager::receiveFriends(const Snapshot& snapshot) {
    const Document document = snapshot.documents.empty() ? Document() : snapshot.documents.front();
    const auto received = FriendDocuments::friends(document);
    // Also set when there is no readable list yet. So requests in the first list that appears
    // later count as new ones.
    const bool wasInitialized = std::exchange(isInitialized, true);
    // addToChat hands this document over as the state that its change builds on, so it is kept
    // even if it can't be read as a list.
    friendsDocument_ = document;
    if (!received) return;

    if (wasInitialized) state<RecentButtons>().othersAct();
    // The old list is kept for the comparison below, which tells new requests from known ones.
    const UserGameFriendsData before = std::exchange(userGameFriendsData, *received);
    // A request can cross the other player's.
    std::erase_if(userGameFriendsData.gameFriendRequests, [&](const GameFriendRequest& request) {
        // This cleans just the local copy. The store's list keeps the request until some change
        // removes it.
        return IsUserFriend(request.sentFromUser) || IsUserFriend(request.sentToUser);
    });
    std::vector<std::string> friendIds, ids;
    for (const GameFriend& each : userGameFriendsData.gameFriends) friendIds.push_back(each.userID);
    // Friends come first, then the other side of each request. Both need a loaded player to be
    // shown, but AllUsersListener follows the friends alone.
    ids = friendIds;
    for (const GameFriendRequest& request : userGameFriendsData.gameFriendRequests)
        ids.push_back(request.sentFromUser == player_ ? request.sentToUser : request.sentFromUser);
    // Reads the list that was replaced above, so it can't come earlier.
    followFriendships();
    state<AllUsersListener>().followFriends(friendIds);
    // Stays empty for the first snapshot, which holds what was there before. isFirstRequest is
    // asked last because it also records the sender, and a request that isn't new mustn't do that.
    std::vector<GameFriendRequest> arrived;
    if (wasInitialized)
        for (const GameFriendRequest& request : userGameFriendsData.gameFriendRequests)
            if (request.sentToUser == player_ && !before.hasRequest(request) && isFirstRequest(request))
                arrived.push_back(request);
    // Waiting routines read this member and not a copy of their own. So one whose turn comes late
    // loads the newest list instead of an outdated one.
    listed_ = ids;
    // Keeps the player of this snapshot, to notice a sign-out or another player after each wait.
    run(*this, [this, arrived, player = player_]() -> Routine {
        loadingPlayers_++;
        // One after the other, or many who ask at the same moment would be loaded again for each of them.
        co_await until([this] { return !isLoadingPlayers_; });
        isLoadingPlayers_ = true;
        // Who isn't loaded isn't shown, and after an interruption the store doesn't send the same list again.
        while (player_ == player && !co_await LoadTeamUsersFromFirebase::LoadUsersData(listed_)) {
            // Raised after a failure too, so that those who could be loaded appear before the next
            // attempt.
            onGameFriendsDataChanged.raise();
            co_await realSeconds(RetryInterval);
        }
        // Released even if the player has changed, or the next routine would wait forever.
        isLoadingPlayers_ = false;
        loadingPlayers_--;
        if (player_ != player) co_return;  // signed out meanwhile
        state<AllUsersListener>().keepHiddenFriends();
        // Requests are announced after their senders are loaded, since a card or a row needs the
        // sender's details. The list and its signal come before the single announcements.
        newRequests.insert(newRequests.end(), arrived.begin(), arrived.end());
        onGameFriendsDataChanged.raise();
        for (const GameFriendRequest& request : arrived) onRequestReceived.raise(request);
    });
}

void GameFriendsManager::followFriendships() {
    // Drops the listeners of chats that no entry names any more.
    std::erase_if(friendships_, [&](const auto& each) { return !userGameFriendsData.hasFriendship(each.first); });
    // A chat is over when none of its members has an entry with its id in the player's list. It
    // isn't enough that the id occurs somewhere in the list.
    const bool ended = std::erase_if(myGameFriendshipsData, [&](const GameFriendshipData& each) {
        const bool isOver = std::ranges::none_of(each.friendIds, [&](const std::string& player) {
            return isWith(userGameFriendsData, each.friendshipUniqueID, player);
        });
        // The id may still stand beside another playmate. Then the loop below listens anew, and
        // the first snapshot is checked against that entry.
        if (isOver) friendships_.erase(each.friendshipUniqueID);
        return isOver;
    });
    for (const GameFriend& each : userGameFriendsData.gameFriends) {
        const std::string& id = each.friendshipUniqueID;
        if (friendships_.contains(id) || !friendship(id)) continue;
        // The handler needs its own copy of the id, because the reference points into a list that
        // the next snapshot replaces.
        friendships_[id] = documents()->listen(Query(friendship(id)), [self = Ref(this), id](const Snapshot& snapshot) {
            if (self) self->receiveFriendship(id, snapshot);
        });
    }
    // Raised once, after the listeners are in order again, however many chats have ended.
    if (ended) onGameFriendshipDataRemoved.raise();
}

void GameFriendsManager::receiveFriendship(const std::string& id, const Snapshot& snapshot) {
    const auto isThis = [&](const GameFriendshipData& each) { return each.friendshipUniqueID == id; };
    missing_.erase(id);
    if (snapshot.documents.empty()) {
        // Remembers that the store has answered and there is no such chat. Otherwise loading()
        // would report it as still on its way.
        missing_.insert(id);
        if (std::erase_if(myGameFriendshipsData, isThis)) onGameFriendshipDataRemoved.raise();
        return;
    }
    const Document& document = snapshot.documents.front();
    auto received = FriendDocuments::friendship(document);
    // An entry has to name this chat, and the chat has to consist of the player and just that
    // friend. If not, the snapshot is ignored and a known chat stays as it was.
    const bool isOurs = std::ranges::any_of(userGameFriendsData.gameFriends, [&](const GameFriend& each) {
        return each.friendshipUniqueID == id && isChatOf(document, player_, each.userID);
    });
    if (!received || !isOurs) return;
    const auto known = std::ranges::find_if(myGameFriendshipsData, isThis);
    // Has to be found out before loadOlder_ changes below. A known chat is complete when no
    // function for older messages is kept for it.
    const bool wasComplete = known != myGameFriendshipsData.end() && !loadOlder_.contains(id);
    // addOlder also changes what was received, so it is called just when the snapshot lacks older
    // messages and there is a known chat to take them from.
    const bool hasOlder = snapshot.loadOlder && known != myGameFriendshipsData.end() && addOlder(*received, *known);
    // Complete means that the snapshot left nothing out, or that the rest came from a complete
    // copy and is still right. Filling up from an incomplete copy leaves the chat incomplete.
    const bool isComplete = !snapshot.loadOlder || (hasOlder && wasComplete);
    if (isComplete)
        loadOlder_.erase(id);
    else
        loadOlder_[id] = snapshot.loadOlder;
    // If the last seen message is number 40 and the snapshot has 51 to 100, no time matches below
    // and older ones are loaded. With 90 as the last seen one, the count is already possible.
    const int64_t lastSeen = received->lastSeenBy(player_);
    const auto& messages = received->gameFriendChatDatas;
    // So that the new ones can be counted, and what was complete becomes so again.
    if (!isComplete && (wasComplete || std::ranges::count(messages, lastSeen, &GameFriendChatData::chatTime) == 0))
        snapshot.loadOlder(false);
    // The chat is replaced and moves to the end. Pointers from the GetGameFriendshipData methods,
    // and the iterator above, don't hold after this.
    std::erase_if(myGameFriendshipsData, isThis);
    myGameFriendshipsData.push_back(std::move(*received));
    onGameFriendshipDataChanged.raise();
}

// ---- queries

bool GameFriendsManager::IsAlreadyRequestSent(const std::string& userId) const {
    // The sender comes first. IsUserRequested asks for the opposite direction.
    return userGameFriendsData.hasRequest({player_, userId});
}
bool GameFriendsManager::IsUserRequested(const std::string& userId) const {
    return userGameFriendsData.hasRequest({userId, player_});
}
// Leaves out senders who aren't loaded, as the list of requests does, so the number fits the rows.
int GameFriendsManager::GetRequestToRespondCount() const {
    return int(std::ranges::count_if(userGameFriendsData.gameFriendRequests, [&](const GameFriendRequest& request) {
        return request.sentToUser == player_ && AllUsers::Users().has(request.sentFromUser);
    }));
}
// Null means that no such chat has arrived, which can also be the case for a friend. The pointer
// leads into myGameFriendshipsData and is good until the next snapshot or sign-out, so don't keep
// it across a wait.
const GameFriendshipData* GameFriendsManager::GetGameFriendshipDataWithUser(const std::string& userId) const {
    const auto found = std::ranges::find_if(myGameFriendshipsData, [&](const GameFriendshipData& each) {
        return each.hasFriend(userId) && each.hasFriend(player_);
    });
    return found == myGameFriendshipsData.end() ? nullptr : &*found;
}
const GameFriendshipData* GameFriendsManager::GetGameFriendshipDataWithFriendShipId(const std::string& id) const {
    const auto found = std::ranges::find(myGameFriendshipsData, id, &GameFriendshipData::friendshipUniqueID);
    return found == myGameFriendshipsData.end() ? nullptr : &*found;
}
// An unknown chat is wholly on its way unless the store has said that it doesn't exist. A known
// one lacks older messages as long as loadOlder_ has an entry for it.
ChatLoading GameFriendsManager::loading(const std::string& friendshipId) const {
    if (!GetGameFriendshipDataWithFriendShipId(friendshipId))
        return missing_.contains(friendshipId) ? ChatLoading::None : ChatLoading::All;
    return loadOlder_.contains(friendshipId) ? ChatLoading::Older : ChatLoading::None;
}
void GameFriendsManager::loadOlderMessages(const std::string& friendshipId) {
    if (const auto found = loadOlder_.find(friendshipId); found != loadOlder_.end()) found->second(true);
}
// Goes through the friends and not the chats, so a friend who isn't loaded, and therefore not
// shown, adds nothing.
int GameFriendsManager::unreadMessages() const {
    int count = 0;
    for (const GameFriend& each : userGameFriendsData.gameFriends)
        if (const auto* chat = GetGameFriendshipDataWithFriendShipId(each.friendshipUniqueID);
            chat && AllUsers::Users().has(each.userID))
            count += unreadMessages(*chat);
    return count;
}
int GameFriendsManager::unreadMessages(const GameFriendshipData& chat) const {
    const auto& all = chat.gameFriendChatDatas;
    // Looks at the last messages, as many as are new, so that number mustn't exceed the chat's
    // length. Of four new ones with one of the player's own and one sticker that isn't shown, two
    // are counted.
    return int(std::count_if(all.end() - chat.GetNewMessagesCount(player_), all.end(), [this](const auto& message) {
        // Words are always shown. Copying all that playmates have left unread would take too long.
        return message.chatUserID != player_ &&
               (message.type() == MessageType::ChatType || canShowMessage(*messageOf(message), ChatKind::Private));
    }));
}

// ---- friends

Answer<bool> GameFriendsManager::SendFriendRequest(const std::string& userID) {
    const std::string me = player_;
    // Nobody can ask without being signed in, or ask themselves.
    if (me.empty() || userID == me) return Answer(false);
    return changeDocuments("SendFriendRequest", {friendsOf(me), friendsOf(userID)},
                           [me, userID](const auto& found) -> std::optional<Batch> {
                               auto mine = FriendDocuments::friends(found[0]),
                                    theirs = FriendDocuments::friends(found[1]);
                               const GameFriendRequest request{me, userID, UserManager::unixNow()};
                               // A request in either direction is enough to refuse: if the other
                               // player has already asked, accepting is the way.
                               if (!mine || !theirs || mine->friendOf(userID) || mine->hasRequest(request) ||
                                   mine->hasRequest({userID, me}))
                                   return {};
                               // Must come before the new request is added, because it already
                               // counts that one.
                               withdrawOldest(*mine, me);
                               mine->gameFriendRequests.push_back(request);
                               // The other list can still have an earlier request, for example if
                               // it was withdrawn from the player's own list alone. It isn't
                               // entered twice.
                               if (!theirs->hasRequest(request)) theirs->gameFriendRequests.push_back(request);
                               // Both lists are in one batch, so the request doesn't end up in
                               // just one of them.
                               return Batch()
                                   .merge(found[0].path, FriendDocuments::fields(*mine))
                                   .merge(found[1].path, FriendDocuments::fields(*theirs));
                           });
}

// Needs the request to be still in the player's list when the change is made. AddNewGameFriend
// does the same without one.
Answer<bool> GameFriendsManager::AcceptGameFriendRequest(const std::string& sentFromUserId) {
    return becomeFriends(sentFromUserId, true);
}
Answer<bool> GameFriendsManager::AddNewGameFriend(const std::string& friendUserID) {
    return becomeFriends(friendUserID, false);
}

Answer<bool> GameFriendsManager::becomeFriends(const std::string& other, bool needsRequest) {
    const std::string me = player_, id = newFriendshipId();
    if (me.empty() || other == me) return Answer(false);
    // Somebody who withdraws the request and asks again all the time would make one change start again and again.
    const auto accept = [=](const std::shared_ptr<int>& attempts) {
        return changeDocuments(
            "AcceptGameFriendRequest", {friendsOf(me), friendsOf(other), friendship(id)},
            [me, other, id, needsRequest, attempts](const auto& found) -> std::optional<Batch> {
                auto mine = FriendDocuments::friends(found[0]), theirs = FriendDocuments::friends(found[1]);
                // Counts first, so a second run is noticed whatever else holds. Each call gets one
                // real attempt; the turns below decide about another.
                if (++*attempts > 1 || !mine || !theirs || found[2].exists() || mine->friendOf(other) ||
                    (needsRequest && !mine->hasRequest({other, me})) || !hasRoom(*mine) || !hasRoom(*theirs))
                    return {};
                // Crossed requests are removed in both directions from both lists, or one would
                // remain between friends.
                for (UserGameFriendsData* data : {&*mine, &*theirs}) {
                    data->removeRequest({other, me});
                    data->removeRequest({me, other});
                }
                // The other list may still name the player with an ended chat, if that friendship
                // was removed from one side alone. The player's own list was checked above.
                theirs->removeFriend(me);
                mine->gameFriends.push_back({other, id});
                theirs->gameFriends.push_back({me, id});
                const GameFriendshipData started{id, {other, me}, UserManager::unixNow(), {}, {0, 0}};
                return Batch()
                    .merge(found[0].path, FriendDocuments::fields(*mine))
                    .merge(found[1].path, FriendDocuments::fields(*theirs))
                    .set(found[2].path, FriendDocuments::fields(started));
            });
    };
    // Each changes the player's list, so quick ones would hold each other up on a slow line. They take turns, and one
    // that has to start again lets the others go first.
    Answer<bool> done;
    run(*this, [this, accept, done]() -> Routine {
        constexpr int MostTurns = 5;
        bool isDone = false, startsAgain = true;
        for (int turn = 0; turn < MostTurns && !isDone && startsAgain; turn++) {
            // The ticket is drawn once, when the condition is created. With 3 drawn and 3
            // finished, the next gets number 3 and starts at once, and the one after it gets 4 and
            // waits. So each ticket has to raise finishedAcceptances_ once, even after a failure.
            co_await until([this, ticket = acceptances_++] { return finishedAcceptances_ == ticket; });
            const auto attempts = std::make_shared<int>(0);
            isDone = co_await accept(attempts);
            // More than one attempt means that a document changed meanwhile. A refusal or another
            // failure leaves the count at 1 or less and isn't repeated.
            startsAgain = *attempts > 1;
            finishedAcceptances_++;
        }
        done.give(isDone);
    });
    return done;
}

// The answer is queued with the player's id and given by the loop below, which the first caller
// starts. Later callers just add to the queue.
Answer<bool> GameFriendsManager::DeleteGameFriendRequest(const std::string& otherUserId) {
    const Answer<bool> done;
    rejected_.emplace_back(otherUserId, done);
    if (std::exchange(isRejecting_, true)) return done;
    // On a slow line, each commit waits for the last one. So all who are rejected meanwhile share the next.
    run(*this, [this]() -> Routine {
        while (!rejected_.empty()) {
            const std::string me = player_;  // somebody else may sign in meanwhile
            // Taken out before the wait, so whoever is rejected during it gets into the next
            // round.
            const auto rejected = std::exchange(rejected_, {});
            std::vector<std::string> others;
            for (const auto& [other, answer] : rejected) others.push_back(other);
            const bool isDone = co_await removeRequests(me, others);
            // If the shared change fails, each player is tried alone, so one list can't spoil it
            // for the others. A single one isn't repeated, as that would be the same change again.
            for (const auto& [other, answer] : rejected)
                answer.give(isDone || (rejected.size() > 1 && co_await removeRequests(me, {other})));
        }
        // There is no wait between finding the queue empty and this line, so no rejection can slip
        // in without a loop to handle it.
        isRejecting_ = false;
    });
    return done;
}

// The entry is copied, because the list may be replaced while partFrom waits. Who isn't a friend
// gets the answer false.
Answer<bool> GameFriendsManager::RemoveFriend(const std::string& userId) {
    const GameFriend* const entry = userGameFriendsData.friendOf(userId);
    return entry ? partFrom(player_, {*entry}) : Answer(false);
}

// Works from the stored list and not from the manager's copy. The id is taken by value, since the
// routine needs it after its waits.
Routine GameFriendsManager::endAllFriendships(std::string playerId) {
    constexpr size_t Together = 20;  // a server lets the player's list change only once in a while
    constexpr double Longest = 10;   // seconds until the last entry is tried alone; the store can do the rest
    const double latest = gameClock().realTime + Longest;
    const auto [read, document] = co_await documents()->get(friendsOf(playerId));
    const UserGameFriendsData data = FriendDocuments::friends(document).value_or(UserGameFriendsData());
    std::vector<GameFriend> all = data.gameFriends;
    // Requests are treated as friends without a chat, so partFrom removes them as well. A player
    // who is already collected isn't added twice, even with requests in both directions.
    for (const GameFriendRequest& request : data.gameFriendRequests) {
        const std::string& other = request.sentFromUser == playerId ? request.sentToUser : request.sentFromUser;
        if (std::ranges::count(all, other, &GameFriend::userID) == 0) all.push_back({other, ""});
    }
    // 45 entries make blocks of 20, 20 and 5.
    for (size_t begin = 0; begin < all.size(); begin += Together) {
        const std::vector some(all.begin() + begin, all.begin() + std::min(all.size(), begin + Together));
        // A failed block is tried again one by one, as long as there is time. After that, the
        // later blocks still get their common attempt.
        if (co_await partFrom(playerId, some)) continue;
        for (const GameFriend& each : some)  // one entry may be wrong
            if (gameClock().realTime < latest) co_await partFrom(playerId, {each});
    }
}

// ---- private chats

Answer<bool> GameFriendsManager::changeChat(const ChatChange& chat) {
    // The chat is the first document. A mail, if lives are given, is the second, and the size of
    // the result tells whether there is one.
    std::vector<DocumentPath> paths{friendship(chat.friendshipId)};
    if (!chat.livesFor.empty()) paths.push_back(FirebaseDocumentPaths::GetLBLifeUserData(chat.livesFor));
    return changeDocuments(chat.operation, paths, [chat, me = player_](const auto& found) -> std::optional<Batch> {
        auto data = FriendDocuments::friendship(found[0]);
        // Stops before anything is written if the chat can't be read, the expected playmate isn't
        // in it, or the change itself returns false.
        if (!data || (!chat.playmate.empty() && !data->hasFriend(chat.playmate)) || !chat.change(*data)) return {};
        Batch batch;
        batch.update(found[0].path, FriendDocuments::fields(*data));
        if (found.size() > 1) LifeReqSendGetFunctionality::addLife(batch, found[1], me);
        return batch;
    });
}

/// The player's list of friends, or the mail that gets a life, has to stay as it is meanwhile. So nothing is added
/// twice.
Answer<bool> GameFriendsManager::addToChat(const ChatChange& chat) {
    // Without the player's list there is nothing to hold unchanged, so the chat is read and
    // changed as a whole.
    if (!friendsDocument_.path) return changeChat(chat);
    const bool givesLife = !chat.livesFor.empty();
    const DocumentPath unchanged =
        givesLife ? FirebaseDocumentPaths::GetLBLifeUserData(chat.livesFor) : friendsDocument_.path;
    // Shared with the change, so that the reason for a failure can be read afterwards.
    const auto reply = std::make_shared<Reply>();
    // Writes the prepared fields without reading the chat, which may be long. The last received
    // list is handed over as known; there is no such copy of a mail.
    const auto sent = changeDocuments(
        chat.operation, {unchanged},
        [chat, givesLife, me = player_](const auto& found) -> std::optional<Batch> {
            // With lives, the found document is the mail and not a list of friends. So a change
            // that gives lives mustn't name a playmate.
            if (!chat.playmate.empty()) {
                const auto friends = FriendDocuments::friends(found[0]);
                if (!friends || !isWith(*friends, chat.friendshipId, chat.playmate)) return {};
            }
            Batch batch;
            batch.update(friendship(chat.friendshipId), chat.added);
            if (givesLife) LifeReqSendGetFunctionality::addLife(batch, found[0], me);
            return batch;
        },
        givesLife ? std::vector<Document>() : std::vector{friendsDocument_}, reply);
    Answer<bool> done;
    run(lastingHost(), [=, self = Ref(this)]() -> Routine {
        bool isDone = co_await sent;
        // Just a denied write is tried the longer way, where the chat is read and chat.change
        // decides again. Other failures are passed on. The manager may be gone after the wait, so
        // it is tested first.
        if (self && reply->error == Reply::Error::Denied) isDone = co_await self->changeChat(chat);
        done.give(isDone);
    });
    return done;
}

Answer<bool> GameFriendsManager::SendChatToGameFriend(const std::string& friendshipId, MessageType type,
                                                      const std::string& text, const std::string& playmate,
                                                      int64_t seen) {
    const GameFriendChatData message{player_, UserManager::unixNow(), int(type), text};
    // These fields and the lambda below describe the same change, one for each way through
    // addToChat. Whoever alters one has to alter the other.
    FieldValues added = FriendDocuments::added(message);
    if (seen) added.merge(FriendDocuments::addedLastSeen(player_, seen));
    const auto add = [message, seen](GameFriendshipData& data) {
        // The time moves forward only, so an older view of the chat doesn't make read messages new
        // again.
        if (seen > data.lastSeenBy(message.chatUserID)) data.OnSetLastSeenMessage(message.chatUserID, seen);
        data.add(message);
        return true;
    };
    return addToChat({"SendChatToGameFriend", friendshipId, add, std::move(added), "", playmate});
}

// The message's text is the team's id.
Answer<bool> GameFriendsManager::SendTeamInviteToFriend(const std::string& userID) {
    const GameFriend* const entry = userGameFriendsData.friendOf(userID);  // the chat may still be loading
    const std::string& team = CurrentUser::User()->TeamID;
    if (!entry || team.empty()) return Answer(false);
    return SendChatToGameFriend(entry->friendshipUniqueID, MessageType::RequestInviteToJoinTeam, team);
}

Answer<bool> GameFriendsManager::markChatRead(const std::string& friendshipId) {
    const GameFriendshipData* const chat = GetGameFriendshipDataWithFriendShipId(friendshipId);
    if (!chat || chat->gameFriendChatDatas.empty()) return Answer(false);
    // Returning false when the time stays the same keeps changeChat from writing a chat that is
    // already read.
    const auto mark = [me = player_](GameFriendshipData& data) {
        const auto before = data.lastSeenMessageTime;
        data.OnGameFriendsShipDataChatVisited(me);
        return data.lastSeenMessageTime != before;
    };
    // The direct way takes the time of the newest message that has arrived here, so one that comes
    // later stays unread.
    return addToChat({"MarkChatRead", friendshipId, mark,
                      FriendDocuments::addedLastSeen(player_, chat->gameFriendChatDatas.back().chatTime)});
}

Answer<bool> GameFriendsManager::helpFriend(const std::string& friendshipId, const GameFriendChatData& request) {
    // Runs on the local copy first and perhaps again on the stored chat. The time is taken once,
    // so both give the same help.
    const auto help = [request, me = player_, now = GameUtilities::Now().ticks](GameFriendshipData& chat) {
        GameFriendChatData* const asked = chat.find(request);
        // A request that isn't found is read as an empty text, so the pointer isn't used before
        // the next line tests it.
        LifeRequest lives = LifeRequest::read(asked ? asked->chatMessage : "");
        if (!asked || lives.isFull() || lives.isHelpedBy(me)) return false;
        lives.addHelp(me, now);
        asked->chatMessage = lives.text();
        return true;
    };
    // Trying it on a copy refuses at once what is full, already helped or not loaded, and gives
    // the answered request whose fields are sent.
    const GameFriendshipData* const shown = GetGameFriendshipDataWithFriendShipId(friendshipId);
    GameFriendshipData answered = shown ? *shown : GameFriendshipData();
    if (!help(answered)) return Answer(false);
    // The asker's id makes addToChat put the life into that player's mail in the same batch as the
    // answer. find has to recognise the request although help has just changed its text.
    return addToChat(
        {"HelpFriend", friendshipId, help, FriendDocuments::addedAnswer(*answered.find(request)), request.chatUserID});
}

}  // namespace vantorel
