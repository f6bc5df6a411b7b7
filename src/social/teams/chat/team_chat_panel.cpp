#include "social/teams/chat/team_chat_panel.h"

#include <algorithm>
#include <utility>

#include "accounts/identity/identity.h"
#include "core/game_delegates.h"
#include "core/session/player_state.h"
#include "engine/motion/tween.h"
#include "records/chat/chat_payloads.h"
#include "social/data/all_users_listener.h"
#include "social/data/current_user.h"
#include "social/data/leaderboard_delegates.h"
#include "social/friends/player_row.h"
#include "social/friends/typed_text.h"
#include "social/teams/chat/chat_answers.h"
#include "social/teams/chat/chat_outbox.h"
#include "social/teams/chat/choose_sticker_popup.h"
#include "social/teams/chat/life_request_pause.h"
#include "social/teams/chat/shown_messages.h"
#include "social/teams/community_popup.h"
#include "social/teams/current_team_chat_manager.h"
#include "social/teams/lives_mail.h"
#include "social/teams/team_chat_operations.h"
#include "ui/language/localization.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

DEFINE_COMPONENT(TeamChatMessageUIHandler)
DEFINE_COMPONENT(ChatTeamPanel)

namespace {

constexpr size_t FullMailbox = 11;
constexpr float FadeSeconds = .2f;

}  // namespace

// ---- the messages

void TeamChatMessageUIHandler::onEnable() {
    auto& manager = state<CurrentTeam_ChatManager>();
    chat->help = ChatAnswers::help;
    chat->wantMore = [this] { CheckForNewChatMessagesData(); };
    manager.onNewMsgAddUpdate.listen(*this, [this] { takeNews(); });
    manager.onTeamPanelChatModified.listen(*this, [this] { CheckForNewChatMessagesData(); });
    state<ChatOutbox::Changed>().signal.listen(*this, [this] { CheckForNewChatMessagesData(); });
    state<AllUsersListener>().onUpdateCurrentTeam.listen(
        *this, [](const Team&) { state<CurrentTeam_ChatManager>().ListenMyTeamChat(); });
    LeaderBoardTeamDelegates::onUpdateTeam().listen(*this, [this](const Team& team) {
        if (team->TeamID == CurrentUser::User()->TeamID) takeNews();  // only its leader sees who asks to join
    });
    GameDelegates::onUpdateLeaderBoardUsers().listen(*this, [this] { chat->refresh(); });  // names and portraits
    nothing->reconnected = [this] { listen(); };
    listen();
}

void TeamChatMessageUIHandler::listen() {
    state<CurrentTeam_ChatManager>().ListenMyTeamChat();
    CheckForNewChatMessagesData();
}

void TeamChatMessageUIHandler::onDisable() {
    news_.stop();
    auto& manager = state<CurrentTeam_ChatManager>();
    manager.onNewMsgAddUpdate.leave(*this);
    manager.onTeamPanelChatModified.leave(*this);
    state<ChatOutbox::Changed>().signal.leave(*this);
    state<AllUsersListener>().onUpdateCurrentTeam.leave(*this);
    LeaderBoardTeamDelegates::onUpdateTeam().leave(*this);
    GameDelegates::onUpdateLeaderBoardUsers().leave(*this);
}

void TeamChatMessageUIHandler::takeNews() {
    constexpr int Short = 1000;
    if (news_.running()) return;
    if (chat->count() <= Short && !LongList::mayBeTapped())
        CheckForNewChatMessagesData();
    else
        news_ = takeNewsTogether();
}

/// Strangers may ask to join and withdraw all the time, so the rows stay in place while the player may tap one. And
/// while she reads far above the end, each change costs time for thousands of rows.
Routine TeamChatMessageUIHandler::takeNewsTogether() {
    constexpr float Shortest = 1, RowsPerSecond = 4000;
    do co_await realSeconds(std::max(Shortest, float(chat->count()) / RowsPerSecond));
    while (LongList::mayBeTapped());
    CheckForNewChatMessagesData();
}

void TeamChatMessageUIHandler::CheckForNewChatMessagesData() {
    news_.stop();
    const auto canShow = [this](const MessageTypesClass& message) {
        const bool isObsolete = ChatAnswers::isObsolete(message);
        if (isObsolete && obsolete_.emplace(message.Messagetime, message.UserID).second)
            toCleanUp_.insert(message.UserID);
        return !isObsolete && canShowMessage(message, ChatKind::Team);
    };
    std::vector<ChatMessage> messages = state<CurrentTeam_ChatManager>().GetChatMessageData(chat->wanted(), canShow);
    if (!cleaning_.running()) cleaning_ = removeObsolete();
    const bool isSilent = std::ranges::all_of(messages, [](const ChatMessage& message) {
        using enum MessageType;
        return message->type() == JoinedTeamType || message->type() == StartNewTeamType || message->type() == LeaveType;
    });
    if (const std::string& team = CurrentUser::User()->TeamID; std::exchange(team_, team) != team) chat->followNext();
    const ChatLoading loading = state<CurrentTeam_ChatManager>().loading();
    chat->show(std::move(messages), loading);
    nothing->showBelow(chat->object().need<LongList>());
    if (!isSilent) nothing->object().setActive(false);
    nothing->say(loading == ChatLoading::None ? translatable("Say hello to your team!")
                                              : translatable("The chat is loading."));
}

/// Goes slowly from sender to sender, because it reads all messages of each. A member could write thousands that are to
/// be removed, and a slow line would do little else.
Routine TeamChatMessageUIHandler::removeObsolete() {
    constexpr float Pause = 60;
    while (!toCleanUp_.empty()) {
        const std::string sender = toCleanUp_.extract(toCleanUp_.begin()).value();
        co_await ChatAnswers::removeObsolete(CurrentUser::User()->TeamID, sender);
        co_await realSeconds(Pause);
    }
}

// ---- the bar

void ChatTeamPanel::onEnable() {
    LeaderBoardUserDelegates::onUpdateUser().listen(*this, [this](const Player&) { beginAnew(); });
    beginAnew();
    bottombar1->setActive(true);
    bottombar2->setActive(false);
    SetTimer();
}

void ChatTeamPanel::onDisable() { LeaderBoardUserDelegates::onUpdateUser().leave(*this); }

/// On a shared device, the next player must not read what the last one hasn't sent. And while the player types, the
/// leader may remove them, and that of another team let them in. Returns false for the same player and team.
bool ChatTeamPanel::beginAnew() {
    const std::string writer = Identity::saveId() + "/" + CurrentUser::User()->TeamID;
    if (std::exchange(writer_, writer) == writer) return false;
    bottombar1->setActive(true);
    bottombar2->setActive(false);  // which ends the editing and keeps what an input method was composing
    ChatMessage_inp->set("");
    return true;
}

/// Returns true, and shows the way to a team, when the player isn't in the one whose chat was here.
bool ChatTeamPanel::refusesOutsiders() {
    if (!beginAnew() && !trimmed(CurrentUser::User()->TeamID).empty()) return false;
    NewComunityPopup::showTab(CommunityTab::Create);
    ToastMessageController::ShowToastMessage("Please refresh, You are not a member of this team");
    return true;
}

void ChatTeamPanel::showBar(Object& from, Object& to) {
    from.setActive(false);
    to.setActive(true);
    auto& group = to.need<Group>();
    group.alpha = 0;
    fadeTo(group, 1, FadeSeconds).realTime();
}

void ChatTeamPanel::ChatBtnClick() {
    if (refusesFriends() || refusesClock() || refusesOutsiders()) return;
    showBar(*bottombar1, *bottombar2);
    ChatMessage_inp->edit();
}

void ChatTeamPanel::SendBtnClick() {
    if (refusesOutsiders() || refusesFriends() || playerState<ChatOutbox>().refusesMore()) return;
    const std::string text = typedText(*ChatMessage_inp);
    if (text.empty()) return;
    ChatMessage_inp->set("");
    Bottombar2Close();
    post(MessageType::ChatType, text);
}

void ChatTeamPanel::StickerBtnClick() {
    if (refusesFriends() || refusesClock(false) || refusesOutsiders()) return;
    getPopup<ChooseStickerPopup>().choose([self = Ref(this), writer = writer_](int index) {
        if (!self || refusesFriends() || playerState<ChatOutbox>().refusesMore()) return;
        self->writer_ = writer;  // the sticker is for that team, which the player may have left since
        if (!self->refusesOutsiders()) self->post(MessageType::EmojiType, std::to_string(index));
    });
}

void ChatTeamPanel::post(MessageType type, const std::string& text) {
    const Player& me = CurrentUser::User();
    chat->followNext();
    const auto posted = playerState<ChatOutbox>().send(
        {me->TeamID, false, {me->TeamID, me->ID, me->DisplayName, MessageTypesClass().Messagetime, type, text}},
        state<CurrentTeam_ChatManager>().GetChatMessageData());
    run(lastingHost(), [posted, id = me->ID, team = me->TeamID]() -> Routine {
        // Otherwise the player knows why, or it was another one.
        if (!co_await posted && CurrentUser::isMe(id) && CurrentUser::User()->TeamID == team)
            ToastMessageController::ShowToastMessage("Something Went Wrong ! Please Try Again Later !");
    });
}

// ---- requests for lives

void ChatTeamPanel::AskHeartBtnClick() {
    if (refusesFriends() || refusesClock() || refusesOutsiders()) return;
    if (state<LifeDocListener>().lives().size() >= FullMailbox)
        return ToastMessageController::ShowToastMessage("Your MailBox been Already Full!");
    post(MessageType::RequestingHeartType, LifeRequest().text());
    SetTimer();
}

void ChatTeamPanel::SetTimer() {
    timer_.stop();
    timer_ = showPause(*this, ChatKind::Team, {AskHeartBtn, WaitAskHeartBtn, AskHeartTimertext});
}

}  // namespace vantorel
