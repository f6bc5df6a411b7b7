// The private chat of two friends, with stickers and requests for lives.
#pragma once
#include <cstdint>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "core/vantorel.h"
#include "engine/ui/text_field.h"
#include "records/players/friends_records.h"
#include "social/friends/profile_picture_controller.h"
#include "social/teams/chat/chat_list.h"
#include "ui/popups/pop_open_close_anim.h"
#include "ui/widgets/empty_notice.h"

namespace vantorel {

class GameFriendChatPopUpController : public PopOpenCloseAnim {
    COMPONENT_FROM(GameFriendChatPopUpController, PopOpenCloseAnim, titleText, avatar, chat, inputField, NoRecordFound,
                   requestLife, requestLifeTimer, requestLifeTimerText)
    ACTIONS(OnSend_ChatMessage, OnButtonClick_Sticker, OnButtonClick_RequestLifeFromGameFriend)

    Ref<Text> titleText, requestLifeTimerText;
    Ref<ProfilePictureController> avatar;
    Ref<ChatList> chat;
    Ref<TextField> inputField;
    Ref<EmptyNotice> NoRecordFound;
    Ref<Object> requestLife, requestLifeTimer;

    void OnOpenPopUp(const GameFriendshipData&);  // without messages if these are still on their way
    void OnSend_ChatMessage();
    void OnButtonClick_Sticker();
    void SelectedEmojiSticker(int emojiIndex);
    void OnButtonClick_RequestLifeFromGameFriend();

    void onCreated() override;
    void onOpening() override;
    void onClosed() override;

private:
    std::vector<ChatMessage> messages() const;
    std::vector<ChatMessage> rows() const;  // without those that the chat doesn't show
    void showMessages();
    Answer<bool> markRead();  // answers false when there is nothing new, or after a failure
    Routine keepRead();
    void send(MessageType, const std::string& text);
    void SetRequestTimerUI();

    GameFriendshipData shown_;
    /// The senders and times of the rows. These stay until the chat is opened again. So a request that gets its life
    /// says "Full", and what was written below it doesn't seem to answer another message.
    std::set<std::pair<std::string, int64_t>> seen_;
    Routine timer_, marking_;
};

}  // namespace vantorel
