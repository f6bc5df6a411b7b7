// The chat of the player's team: its messages, and below them the bar to write, to send stickers and to ask for lives.
// The template is social/teams/chat.
#pragma once
#include <set>
#include <string>
#include <utility>

#include "core/vantorel.h"
#include "engine/ui/text_field.h"
#include "social/teams/chat/chat_list.h"
#include "ui/widgets/empty_notice.h"

namespace vantorel {

/// Shows the messages while its object is active.
class TeamChatMessageUIHandler : public Component {
    COMPONENT(TeamChatMessageUIHandler, chat, nothing)

    Ref<ChatList> chat;
    Ref<EmptyNotice> nothing;  // shown while nobody has written

    void onEnable() override;
    void onDisable() override;

private:
    void listen();
    void takeNews();
    Routine takeNewsTogether();
    void CheckForNewChatMessagesData();
    Routine removeObsolete();

    std::string team_;
    std::set<std::pair<int64_t, std::string>> obsolete_;  // messages, by time and sender
    std::set<std::string> toCleanUp_;                     // their senders
    Routine cleaning_, news_;
};

class ChatTeamPanel : public Component {
    COMPONENT(ChatTeamPanel, chat, bottombar1, bottombar2, ChatMessage_inp, AskHeartBtn, WaitAskHeartBtn,
              AskHeartTimertext)
    ACTIONS(ChatBtnClick, Bottombar2Close, SendBtnClick, StickerBtnClick, AskHeartBtnClick)

    Ref<ChatList> chat;
    Ref<Object> bottombar1, bottombar2;  // the buttons, and the text field that takes their place
    Ref<TextField> ChatMessage_inp;
    Ref<Object> AskHeartBtn, WaitAskHeartBtn;  // for 24 hours after a request, the second takes the place of the first
    Ref<Text> AskHeartTimertext;

    void ChatBtnClick();
    void Bottombar2Close() { showBar(*bottombar2, *bottombar1); }
    void SendBtnClick();
    void StickerBtnClick();
    void AskHeartBtnClick();

    void onEnable() override;
    void onDisable() override;

private:
    bool beginAnew();
    bool refusesOutsiders();
    void showBar(Object& from, Object& to);
    void post(MessageType, const std::string& text);
    void SetTimer();

    std::string writer_;  // of the text in the field, and the team for which it is
    Routine timer_;
};

}  // namespace vantorel
