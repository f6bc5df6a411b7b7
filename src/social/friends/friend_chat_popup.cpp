#include "social/friends/friend_chat_popup.h"

#include <algorithm>

#include "core/game_delegates.h"
#include "core/game_utilities.h"
#include "core/store/sprefs.h"
#include "core/time/server_time_check_controller.h"
#include "social/data/all_teams.h"
#include "social/data/all_users.h"
#include "social/data/current_user.h"
#include "social/data/team_manager.h"
#include "social/data/team_module_scriptable.h"
#include "social/data/user_manager.h"
#include "social/friends/game_friends_manager.h"
#include "social/friends/player_row.h"
#include "social/friends/typed_text.h"
#include "social/teams/chat_payloads.h"
#include "social/teams/popup_manager.h"
#include "ui/language/localization.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

DEFINE_COMPONENT(PlaymatePrivateMessage)
DEFINE_COMPONENT(StickerButton)
DEFINE_COMPONENT(GameFriendChatPopUpController)

namespace {

constexpr const char* LastRequest = "AskHeart_TimerPrivateChat";  // of all private chats, in ticks
constexpr float Widest = 900, Padding = 64, Gap = 20, StickerSize = 190, CardHeight = 150, RequestWidth = 610;
constexpr float NewestOffset = 200, NewestSeconds = 4;
const char* const Failed = translatable("Something Went Wrong ! Please Try Again Later !");

/// Documents may also hold kinds of messages that only team chats show. An answered request for a life is left out.
bool isShown(const GameFriendChatData& message) {
    switch (message.type()) {
        case MessageType::ChatType:
        case MessageType::EmojiType:
        case MessageType::RequestInviteToJoinTeam:
            return true;
        case MessageType::RequestingHeartType:
            return !LifeRequest::read(message.chatMessage).isFull();
        default:
            return false;
    }
}

/// How long ago a message was sent, such as "1h 30m ago".
std::string GetPassedTime(int64_t unixTime) {
    // The sender's clock may be ahead of this one.
    const int64_t seconds = std::max<int64_t>(0, UserManager::unixNow() - unixTime), minutes = seconds / 60,
                  hours = minutes / 60;
    if (hours >= 24) return GetLocalizedString("{0}d {1}h ago", hours / 24, hours % 24);
    if (hours > 0) return GetLocalizedString("{0}h {1}m ago", hours, minutes % 60);
    if (minutes > 0) return GetLocalizedString("{0}m {1}s ago", minutes, seconds % 60);
    return GetLocalizedString("{0}s ago", seconds + 1);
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
    if (message.type() != MessageType::ChatType) return CardHeight + Gap;
    float& height = heights_[message.chatMessage];
    if (height == 0) {
        words->text = message.chatMessage;
        height = std::max(108.f, words->wantedSize(Widest).y + 52) + Gap;
    }
    return height;
}

void PlaymatePrivateMessage::UpdateData(const std::string& friendshipId, const GameFriendChatData& message) {
    friendshipId_ = friendshipId;
    message_ = message;
    const bool isMine = CurrentUser::isMe(message.chatUserID);
    const MessageType type = message.type();
    const bool isText = type == MessageType::ChatType, isSticker = type == MessageType::EmojiType,
               isRequest = type == MessageType::RequestingHeartType,
               isInvitation = type == MessageType::RequestInviteToJoinTeam;
    avatar->object().setActive(!isMine);
    avatar->SetData(AllUsers::GetUserDetail(message.chatUserID));

    words->object().setActive(isText);
    sticker->object().setActive(isSticker);
    request->setActive(isRequest);
    team->setActive(isInvitation);
    words->text = message.chatMessage;

    Vec2 size{Widest, CardHeight};
    if (isText) {
        const Vec2 wanted = words->wantedSize(Widest);
        size = {std::min(wanted.x, Widest) + Padding, std::max(88.f, wanted.y + 52)};
    }
    if (isRequest && isMine) size.x = RequestWidth;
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
    showAge();
    passedTime->align = isMine ? 1 : 0;
    Object& time = passedTime->object();
    time.anchorMin = time.anchorMax = {isMine ? 0.f : 1.f, 0};
    time.pivot = {isMine ? 1.f : 0.f, 0};
    time.position = {isMine ? -16.f : 16.f, 8};

    if (isRequest) {
        const LifeRequest lives = LifeRequest::read(message.chatMessage);
        requestText->text =
            isMine ? GetLocalizedString("You have asked for a life.") : GetLocalizedString("Can you give me a life?");
        FillHeart->amount = float(lives.count()) / float(std::max(1, lives.total));
        HeartCount->text = std::to_string(lives.count()) + "/" + std::to_string(lives.total);
        helpButton->setActive(!isMine);
        const bool canHelp = !isMine && !lives.isFull() && !lives.isHelpedBy(CurrentUser::User()->ID);
        helpButton->need<Button>().interactable = canHelp;
        helpLabel->text = lives.isFull() ? GetLocalizedString("Full")
                          : canHelp      ? GetLocalizedString("Help")
                                         : GetLocalizedString("Sent");
    }
    if (isInvitation) {
        const Team invited = AllTeams::Teams().find(message.chatMessage);
        const auto& pictures = socialScreens();
        teamIcon->picture = pictures.pick(pictures.TeamIconList, invited ? invited->TeamIcon : 0);
        teamText->text =
            invited ? GetLocalizedString("Team {0} is looking for members.\nGet free Life here.", invited->TeamName)
                    : GetLocalizedString("Team has been removed!");
    }
}

void PlaymatePrivateMessage::showAge() { passedTime->text = GetPassedTime(message_.chatTime); }

void PlaymatePrivateMessage::OnButtonClick_ViewTeam() { PopupManager::openTeam(message_.chatMessage); }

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
    if (isOpen())
        onOpening();
    else
        OpenPanel();
}

void GameFriendChatPopUpController::onCreated() {
    auto& friends = state<GameFriendsManager>();
    friends.onGameFriendshipDataChanged.listen(*this, [this] {
        const GameFriendshipData* const now =
            state<GameFriendsManager>().GetGameFriendshipDataWithFriendShipId(shown_.friendshipUniqueID);
        if (!isOpen() || !now) return;
        const bool hasNew = !std::ranges::equal(now->gameFriendChatDatas, shown_.gameFriendChatDatas,
                                                &GameFriendChatData::IsSenderEqual);
        shown_ = *now;
        if (hasNew)
            showMessages();
        else
            list->refresh();
    });
    friends.onGameFriendshipDataRemoved.listen(*this, [this] {
        if (isOpen()) ClosePanel();
    });
    list->object().need<ScrollView>().scrolled.listen(*this, [this] { offerNewest(); });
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
    showMessages();
    loadTeams();
    ages_.stop();
    ages_ = keepAgesCurrent();
}

void GameFriendChatPopUpController::onClosed() {
    shown_ = {};
    heartRequestTimer.reset();
}

void GameFriendChatPopUpController::showMessages() {
    const auto& chat = shown_.gameFriendChatDatas;
    messages_.clear();
    for (size_t i = 0; i < chat.size(); i++)
        if (isShown(chat[i])) messages_.push_back(i);
    NoRecordFound->setActive(messages_.empty());
    list->lengthOf = [this](int index) { return pattern->heightFor(message(index)); };
    list->show(int(messages_.size()), [this](Object& row, int index) {
        row.need<PlaymatePrivateMessage>().UpdateData(shown_.friendshipUniqueID, message(index));
    });
    list->scrollTo(int(messages_.size()) - 1);
    newest->setActive(false);
    if (shown_.GetNewMessagesCount(CurrentUser::User()->ID) > 0)
        state<GameFriendsManager>().MarkChatRead(shown_.friendshipUniqueID);
}

Routine GameFriendChatPopUpController::keepAgesCurrent() {
    for (;;) {
        co_await realSeconds(1);
        for (int i = 0; i < list->count(); i++)
            if (Object* const row = list->rowOf(i)) row->need<PlaymatePrivateMessage>().showAge();
    }
}

/// An invitation names its team by the id only.
Routine GameFriendChatPopUpController::loadTeams() {
    bool loadedAny = false;
    for (const GameFriendChatData& each : std::vector(shown_.gameFriendChatDatas))
        if (each.type() == MessageType::RequestInviteToJoinTeam && !AllTeams::Teams().has(each.chatMessage))
            if (co_await TeamManager::GetTeamFromServerByTeamID(each.chatMessage)) loadedAny = true;
    if (loadedAny) list->refresh();
}

/// Offers to jump to the newest message for some seconds after the player has scrolled away from it.
void GameFriendChatPopUpController::offerNewest() {
    const ScrollView& view = list->object().need<ScrollView>();
    const float hidden = view.content->size.y - view.object().size.y;
    newest->setActive((1 - view.scrollPosition().y) * hidden > NewestOffset);
    hidingNewest_.stop();
    hidingNewest_ = after(*this, NewestSeconds, [this] { newest->setActive(false); });
}
void GameFriendChatPopUpController::GoToBottom() { list->scrollTo(int(messages_.size()) - 1, .5f); }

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
