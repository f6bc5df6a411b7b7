#include "social/friends/friend_chat_popup.h"

#include <algorithm>

#include "core/game_delegates.h"
#include "core/game_utilities.h"
#include "core/store/sprefs.h"
#include "core/time/server_time_check_controller.h"
#include "social/data/all_teams.h"
#include "social/data/all_users.h"
#include "social/data/current_user.h"
#include "social/data/load_team_users_from_firebase.h"
#include "social/data/team_manager.h"
#include "social/data/team_module_scriptable.h"
#include "social/friends/game_friends_manager.h"
#include "social/friends/player_row.h"
#include "social/friends/typed_text.h"
#include "social/teams/chat_payloads.h"
#include "ui/language/localization.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

DEFINE_COMPONENT(PlaymatePrivateMessage)
DEFINE_COMPONENT(StickerButton)
DEFINE_COMPONENT(GameFriendChatPopUpController)

namespace {

constexpr const char* LastRequest = "AskHeart_TimerPrivateChat";  // of all private chats, in ticks
constexpr float Widest = 900, Padding = 64, Gap = 20, StickerSize = 190, CardHeight = 150;
const char* const Failed = translatable("Something Went Wrong ! Please Try Again Later !");

bool isText(const GameFriendChatData& message) {
    return message.type() != MessageType::EmojiType && message.type() != MessageType::RequestingHeartType &&
           message.type() != MessageType::RequestInviteToJoinTeam;
}

/// Messages carry the device's time, so a wrong clock would mix them up.
bool refusesClock() {
    auto& clock = ServerTimeCheckController::instance;
    if (!clock) return false;
    if (!clock->IsServerTimeFetchSuccess) {
        clock->FetchServerTime();
        ToastMessageController::ShowToastMessage("Please wait!");
    } else if (clock->CheckTimeMisMatched()) {
        ToastMessageController::ShowToastMessage("Please Check Your Device DateTime!");
    } else {
        return false;
    }
    return true;
}

}  // namespace

// ---- one message

float PlaymatePrivateMessage::heightFor(const GameFriendChatData& message) {
    if (message.type() == MessageType::EmojiType) return StickerSize + Gap;
    if (!isText(message)) return CardHeight + Gap;
    words->text = message.chatMessage;
    return std::max(108.f, words->wantedSize(Widest).y + 52) + Gap;
}

void PlaymatePrivateMessage::UpdateData(const std::string& friendshipId, const GameFriendChatData& message) {
    friendshipId_ = friendshipId;
    message_ = message;
    const bool isMine = CurrentUser::isMe(message.chatUserID);
    const MessageType type = message.type();
    const bool isSticker = type == MessageType::EmojiType, isRequest = type == MessageType::RequestingHeartType,
               isInvitation = type == MessageType::RequestInviteToJoinTeam;
    avatar->object().setActive(!isMine);
    avatar->SetData(AllUsers::GetUserDetail(message.chatUserID));

    words->object().setActive(isText(message));
    sticker->object().setActive(isSticker);
    request->setActive(isRequest);
    team->setActive(isInvitation);
    words->text = message.chatMessage;

    Vec2 size{Widest, CardHeight};
    if (isText(message)) {
        const Vec2 wanted = words->wantedSize(Widest);
        size = {std::min(wanted.x, Widest) + Padding, std::max(88.f, wanted.y + 52)};
    }
    if (isSticker) {
        size = {StickerSize, StickerSize};
        const auto& pictures = socialScreens();
        sticker->picture = pictures.pick(pictures.EmojiList, numberIn<int>(message.chatMessage).value_or(0));
    }
    Image& card = bubble->need<Image>();
    card.picture = isMine ? "panel_card#selected" : "panel_card";
    card.colour.a = isSticker ? 0 : 1;
    bubble->anchorMin = bubble->anchorMax = {isMine ? 1.f : 0.f, 1};
    bubble->pivot = {isMine ? 1.f : 0.f, 1};
    bubble->position = {isMine ? -12.f : 132.f, 0};
    bubble->size = size;

    if (isRequest) {
        const LifeRequest lives = LifeRequest::read(message.chatMessage);
        requestText->text =
            isMine ? GetLocalizedString("You have asked for a life.") : GetLocalizedString("Can you give me a life?");
        const bool hasButton = !isMine || lives.isFull();
        helpButton->setActive(hasButton);
        requestText->object().size.x = hasButton ? 440 : 710;
        const bool canHelp = !isMine && !lives.isFull() && !lives.isHelpedBy(CurrentUser::User()->ID);
        helpButton->need<Button>().interactable = canHelp;
        helpLabel->text = canHelp          ? GetLocalizedString("Help")
                          : lives.isFull() ? GetLocalizedString("Full")
                                           : GetLocalizedString("Sent");
    }
    if (isInvitation) {
        const Team invited = AllTeams::Teams().find(message.chatMessage);
        const auto& pictures = socialScreens();
        teamIcon->picture = pictures.pick(pictures.TeamIconList, invited ? invited->TeamIcon : 0);
        teamText->text = invited ? GetLocalizedString("Join my team {0}!", invited->TeamName)
                                 : GetLocalizedString("Team has been removed!");
    }
}

void PlaymatePrivateMessage::HelpBtnClick() {
    if (refusesFriends()) return;
    helpButton->need<Button>().interactable = false;
    GameDelegates::Raise_SendHeartHelp();
    run(lastingHost(), [self = Ref(this), id = friendshipId_, asked = message_]() -> Routine {
        const bool helped = co_await state<GameFriendsManager>().HelpFriend(id, asked);
        if (helped) {
            CurrentUser::User()->Help++;  // published with the record's next change
            if (const Player helpedPlayer = AllUsers::GetUserDetail(asked.chatUserID)) helpedPlayer->Request++;
            co_return;
        }
        ToastMessageController::ShowToastMessage(Failed);
        if (self) self->UpdateData(self->friendshipId_, self->message_);
    });
}

// ---- the popup

void GameFriendChatPopUpController::OnOpenPopUp(const GameFriendshipData& chat) {
    shown_ = chat;
    OpenPanel();
}

void GameFriendChatPopUpController::onCreated() {
    auto& friends = state<GameFriendsManager>();
    friends.onGameFriendshipDataChanged.listen(*this, [this] {
        const GameFriendshipData* const now =
            state<GameFriendsManager>().GetGameFriendshipDataWithFriendShipId(shown_.friendshipUniqueID);
        if (!isOpen() || !now) return;
        const bool hasNew = now->gameFriendChatDatas.size() != shown_.gameFriendChatDatas.size();
        shown_ = *now;
        refresh(hasNew);
    });
    friends.onGameFriendshipDataRemoved.listen(*this, [this] {
        if (isOpen()) ClosePanel();
    });
}

void GameFriendChatPopUpController::onOpening() {
    std::string other;
    for (const std::string& id : shown_.friendIds)
        if (!CurrentUser::isMe(id)) other = id;
    const Player player = AllUsers::GetUserDetail(other);
    avatar->SetData(player);
    titleText->text = player ? player->DisplayName : "";
    stickers->setActive(false);
    inputField->set("");
    SetRequestTimerUI();
    refresh(true);
}

void GameFriendChatPopUpController::onClosed() {
    shown_ = {};
    heartRequestTimer.reset();
}

void GameFriendChatPopUpController::refresh(bool hasNewMessages) {
    const auto& chat = shown_.gameFriendChatDatas;
    NoRecordFound->setActive(chat.empty());
    list->lengthOf = [this](int index) { return pattern->heightFor(shown_.gameFriendChatDatas.at(size_t(index))); };
    list->show(int(chat.size()), [this](Object& row, int index) {
        row.need<PlaymatePrivateMessage>().UpdateData(shown_.friendshipUniqueID,
                                                      shown_.gameFriendChatDatas.at(size_t(index)));
    });
    if (!hasNewMessages || chat.empty()) return;
    list->scrollTo(int(chat.size()) - 1);
    if (shown_.GetNewMessagesCount(CurrentUser::User()->ID) > 0)
        state<GameFriendsManager>().MarkChatRead(shown_.friendshipUniqueID);
}

void GameFriendChatPopUpController::send(MessageType type, const std::string& text) {
    run(lastingHost(), [id = shown_.friendshipUniqueID, type, text, self = Ref(this)]() -> Routine {
        if (co_await state<GameFriendsManager>().SendChatToGameFriend(id, type, text)) co_return;
        ToastMessageController::ShowToastMessage(Failed);
        if (type != MessageType::RequestingHeartType) co_return;
        SPrefs::DeleteKey(LastRequest);  // the player may ask again at once
        if (self && self->isOpen()) self->SetRequestTimerUI();
    });
}

void GameFriendChatPopUpController::OnSend_ChatMessage() {
    if (refusesFriends() || refusesClock()) return;
    const std::string text = typedText(*inputField);
    if (text.empty()) return;
    send(MessageType::ChatType, text);
    inputField->set("");
}

void GameFriendChatPopUpController::OnButtonClick_Sticker() {
    if (refusesFriends() || refusesClock()) return;
    stickers->setActive(!stickers->active());
    if (!stickers->active()) return;
    stickerList->show(int(socialScreens().EmojiList.size()), [this](Object& cell, int index) {
        cell.need<Image>().picture = socialScreens().EmojiList[size_t(index)];
        cell.need<StickerButton>().chosen = [this, index] { SelectedEmojiSticker(index); };
    });
}

void GameFriendChatPopUpController::SelectedEmojiSticker(int emojiIndex) {
    stickers->setActive(false);
    if (!refusesFriends()) send(MessageType::EmojiType, std::to_string(emojiIndex));
}

void GameFriendChatPopUpController::OnButtonClick_RequestLifeFromGameFriend() {
    if (refusesFriends()) return;
    LifeRequest request;
    request.total = 1;
    send(MessageType::RequestingHeartType, request.text());
    SPrefs::SetString(LastRequest, std::to_string(GameUtilities::Now().ticks));
    SetRequestTimerUI();
}

void GameFriendChatPopUpController::SetRequestTimerUI() {
    const int64_t last = numberIn<int64_t>(SPrefs::GetString(LastRequest, "-1")).value_or(-1);
    const Span rest =
        Date{last} + Span::minutes(GameFriendsManager::heartRequestRestTimeInMinutes) - GameUtilities::Now();
    const bool isAllowed = last < 1 || rest.ticks <= 0;
    requestLife->setActive(isAllowed);
    requestLifeTimer->setActive(!isAllowed);
    heartRequestTimer.reset();
    if (isAllowed) return;
    heartRequestTimer = std::make_unique<BaseTimer>(*this, rest);
    requestLifeTimerText->text = heartRequestTimer->GetRemainingTimeString();
    heartRequestTimer->TimeUpdate.listen(*this, [this](const std::string& left) { requestLifeTimerText->text = left; });
    heartRequestTimer->TimerOver.listen(*this, [this] { after(*this, 0, [this] { SetRequestTimerUI(); }); });
}

}  // namespace vantorel
