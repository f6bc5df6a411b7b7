/*
 * Runs the private chat between the player and one friend: it shows the messages, marks them read,
 * and sends text, stickers and requests for a life. `shown_` is a copy of the friendship on
 * display, which the signals of GameFriendsManager replace before the rows are built again.
 * Whatever the player sends goes through `send` into the ChatOutbox, and `messages` adds the
 * outbox's entries to the stored ones. Work that waits for an answer to a message or to a life
 * given runs on `lastingHost()`, not on the popup.
 */
#include "social/friends/friend_chat_popup.h"

#include <algorithm>

#include "core/game_delegates.h"
#include "core/session/player_state.h"
#include "records/chat/chat_payloads.h"
#include "social/data/all_users.h"
#include "social/data/current_user.h"
#include "social/data/team_module_scriptable.h"
#include "social/data/user_manager.h"
#include "social/friends/game_friends_manager.h"
#include "social/friends/player_row.h"
#include "social/friends/typed_text.h"
#include "social/teams/chat/chat_outbox.h"
#include "social/teams/chat/choose_sticker_popup.h"
#include "social/teams/chat/life_request_pause.h"
#include "social/teams/chat/shown_messages.h"
#include "ui/language/localization.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

DEFINE_COMPONENT(GameFriendChatPopUpController)

namespace {

constexpr double MarkInterval = 30;  // real seconds

const char* const ChatFailed = translatable("Something Went Wrong ! Please Try Again Later !");

// Returns the first id that isn't the player's own, or an empty string if there is none.
std::string friendIdIn(const GameFriendshipData& friendship) {
    for (const std::string& id : friendship.friendIds)
        if (!CurrentUser::isMe(id)) return id;
    return "";
}
/// Returns null if the friend isn't loaded.
Player friendIn(const GameFriendshipData& friendship) { return AllUsers::GetUserDetail(friendIdIn(friendship)); }

/// Answers a friend's request for a life.
Answer<bool> helpFriend(const std::string& friendshipId, const MessageTypesClass& asked) {
    if (refusesFriends()) return Answer(false);
    const GameFriendChatData request{asked.UserID, asked.Messagetime, int(asked.type()), asked.Message};
    const auto answer = state<GameFriendsManager>().helpFriend(friendshipId, request);
    // `asked` is a reference that may be gone when the answer arrives, so the routine keeps its
    // own copy of the id.
    run(lastingHost(), [answer, id = asked.UserID]() -> Routine {
        if (co_await answer) {
            GameDelegates::Raise_SendHeartHelp();
            // The count goes up before the call below, which writes what was changed in the
            // record. The friend's `Request` is raised only in the loaded copy; nothing here
            // writes it.
            CurrentUser::User()->Help++;
            UserManager::UpdateUserToServer(CurrentUser::User());
            if (const Player helpedPlayer = AllUsers::GetUserDetail(id)) helpedPlayer->Request++;
        } else {
            ToastMessageController::ShowToastMessage(ChatFailed);
        }
    });
    return answer;
}

}  // namespace

// The order matters: `isShown` and `markRead` need the previous friendship, so both come before
// `shown_` is replaced. If the friend isn't loaded, the chat on display stays as it was.
void GameFriendChatPopUpController::OnOpenPopUp(const GameFriendshipData& friendship) {
    if (!friendIn(friendship)) return ToastMessageController::ShowToastMessage(ChatFailed);
    const bool isShown = shown_.friendshipUniqueID == friendship.friendshipUniqueID;
    markRead();
    shown_ = friendship;
    seen_.clear();
    if (!openInFront() && !isShown) onOpening();  // what is typed there stays
}

void GameFriendChatPopUpController::onCreated() {
    auto& friends = state<GameFriendsManager>();
    friends.onGameFriendshipDataChanged.listen(*this, [this] {
        // Looked up anew on each signal. Null means that the friendship isn't among the loaded
        // ones, and then the copy in `shown_` stays.
        const GameFriendshipData* const now =
            state<GameFriendsManager>().GetGameFriendshipDataWithFriendShipId(shown_.friendshipUniqueID);
        if (!isOpen() || !now) return;
        // The friendship has ended, and another playmate has given the chat's id to a new one.
        if (friendIdIn(*now) != friendIdIn(shown_)) return ClosePanel();
        shown_ = *now;
        showMessages();
    });
    state<ChatOutbox::Changed>().signal.listen(*this, [this] {
        if (isOpen()) showMessages();
    });
    GameDelegates::onUpdateLeaderBoardTeams().listen(*this, [this] {  // perhaps the one of an invitation
        // Draws again only if the number of rows has changed. With 5 messages of which 1 was
        // hidden, the chat holds 4 rows; once that one may be shown, `rows` returns 5 and the list
        // is rebuilt.
        if (isOpen() && std::ssize(rows()) != chat->count()) showMessages();
    });
    friends.onGameFriendshipDataRemoved.listen(*this, [this] {
        const auto& left = state<GameFriendsManager>();
        const std::string& id = shown_.friendshipUniqueID;
        // A friendship without a last seen time that the player's own data already lists may not
        // be loaded yet, so its absence doesn't close the popup.
        const bool isOnItsWay = shown_.lastSeenMessageTime.empty() && left.userGameFriendsData.hasFriendship(id);
        if (isOpen() && !isOnItsWay && !left.GetGameFriendshipDataWithFriendShipId(id)) ClosePanel();
    });
    // Reads `shown_` when it is called, so setting it once serves every friendship opened later.
    chat->help = [this](const MessageTypesClass& request, Ref<Object>) {
        return helpFriend(shown_.friendshipUniqueID, request);
    };
}

void GameFriendChatPopUpController::onOpening() {
    const Player player = friendIn(shown_);
    avatar->SetData(player);
    titleText->text = player ? player->DisplayName : "";
    inputField->set("");
    SetRequestTimerUI();
    chat->followNext();
    showMessages();
}

void GameFriendChatPopUpController::onClosed() {
    // `markRead` works on `shown_`, so it has to run before that is emptied.
    marking_.stop();
    markRead();
    shown_ = {};
}

std::vector<ChatMessage> GameFriendChatPopUpController::messages() const {
    std::vector<ChatMessage> all;
    for (const GameFriendChatData& data : shown_.gameFriendChatDatas) all.push_back(messageOf(data));
    playerState<ChatOutbox>().addTo(all, shown_.friendshipUniqueID, friendIdIn(shown_));
    return all;
}

// A message that has been on display stays, even if `canShowMessage` turns it down later. It is
// recognised by its sender and time together.
std::vector<ChatMessage> GameFriendChatPopUpController::rows() const {
    std::vector<ChatMessage> shown = messages();
    std::erase_if(shown, [&](const ChatMessage& message) {
        return !canShowMessage(*message, ChatKind::Private) && !seen_.contains({message->UserID, message->Messagetime});
    });
    return shown;
}

void GameFriendChatPopUpController::showMessages() {
    std::vector<ChatMessage> shown = rows();
    for (const ChatMessage& message : shown) seen_.emplace(message->UserID, message->Messagetime);
    // Asked for before `loading` is read, so that a load begun here can already count in the text
    // and the list.
    state<GameFriendsManager>().loadOlderMessages(shown_.friendshipUniqueID);
    const ChatLoading loading = state<GameFriendsManager>().loading(shown_.friendshipUniqueID);
    NoRecordFound->object().setActive(shown.empty());
    NoRecordFound->say(loading == ChatLoading::None ? translatable("Say hello to your playmate!")
                                                    : translatable("The chat is loading."));
    chat->show(std::move(shown), loading);
    // One routine at a time. If messages come 5 and 20 seconds after a mark was made, both wait
    // for the next round at 30. The round that finds nothing new ends the routine, and the next
    // call here starts another.
    if (!marking_.running()) marking_ = keepRead();
}

// Answers false without a write if nothing is new, which also ends the loop in `keepRead`. A
// failed write ends it too.
Answer<bool> GameFriendChatPopUpController::markRead() {
    if (shown_.GetNewMessagesCount(CurrentUser::User()->ID) == 0) return Answer(false);
    return state<GameFriendsManager>().markChatRead(shown_.friendshipUniqueID);
}

/// A server lets each player change a chat only so often. If each message was marked at once, a friend who writes all
/// the time would hold up the player's own words.
Routine GameFriendChatPopUpController::keepRead() {
    while (co_await markRead()) co_await realSeconds(MarkInterval);
}

void GameFriendChatPopUpController::send(MessageType type, const std::string& text) {
    chat->followNext();
    const std::string& me = CurrentUser::User()->ID;
    UnsentMessage unsent{shown_.friendshipUniqueID, true, {"", me, "", UserManager::unixNow(), type, text}};
    unsent.playmate = friendIdIn(shown_);
    // Notes the last stored message the player had in front of them; in an empty chat `seen` keeps
    // its default.
    if (!shown_.gameFriendChatDatas.empty()) unsent.seen = shown_.gameFriendChatDatas.back().chatTime;
    const auto sent = playerState<ChatOutbox>().send(std::move(unsent), messages());
    // `me` is copied into the routine, so a failure that arrives after a change of player shows no
    // toast to the new one.
    run(lastingHost(), [sent, me]() -> Routine {
        if (!co_await sent && CurrentUser::isMe(me)) ToastMessageController::ShowToastMessage(ChatFailed);
    });
}

// The refusals come before the field is touched, so a refused text stays there to be sent later.
void GameFriendChatPopUpController::OnSend_ChatMessage() {
    if (refusesFriends() || refusesClock() || playerState<ChatOutbox>().refusesMore()) return;
    const std::string text = typedText(*inputField);
    if (text.empty()) return;
    send(MessageType::ChatType, text);
    inputField->set("");
}

void GameFriendChatPopUpController::OnButtonClick_Sticker() {
    if (refusesFriends() || refusesClock()) return;
    // The popup may be gone or closed by the time a sticker is chosen; then the choice is dropped.
    getPopup<ChooseStickerPopup>().choose([self = Ref(this)](int index) {
        if (self && self->isOpen()) self->SelectedEmojiSticker(index);
    });
}

void GameFriendChatPopUpController::SelectedEmojiSticker(int emojiIndex) {
    // Asked again, because time has passed since the button was pressed.
    if (refusesFriends() || playerState<ChatOutbox>().refusesMore()) return;
    send(MessageType::EmojiType, std::to_string(emojiIndex));
}

void GameFriendChatPopUpController::OnButtonClick_RequestLifeFromGameFriend() {
    if (refusesFriends()) return;
    LifeRequest request;
    request.total = 1;
    send(MessageType::RequestingHeartType, request.text());
    SetRequestTimerUI();
}

void GameFriendChatPopUpController::SetRequestTimerUI() {
    // The previous timer is stopped first, so that two never drive the same button and text.
    timer_.stop();
    timer_ = showPause(*this, ChatKind::Private, {requestLife, requestLifeTimer, requestLifeTimerText});
}

}  // namespace vantorel
