// The private chat of two friends, with stickers and requests for lives.
#pragma once
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "core/time/base_timer.h"
#include "core/vantorel.h"
#include "engine/ui/long_list.h"
#include "engine/ui/text_field.h"
#include "social/friends/friends_records.h"
#include "social/friends/profile_picture_controller.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

/// One message. The template social/friends/chat_message has a bubble for each kind.
class PlaymatePrivateMessage : public Component {
    COMPONENT(PlaymatePrivateMessage, bubble, avatar, words, sticker, request, requestText, FillHeart, HeartCount,
              helpButton, helpLabel, team, teamText, teamIcon, passedTime)
    ACTIONS(HelpBtnClick, OnButtonClick_ViewTeam)

    Ref<Object> bubble, request, helpButton, team;
    Ref<ProfilePictureController> avatar;
    Ref<Text> words, requestText, HeartCount, helpLabel, teamText, passedTime;
    Ref<Image> sticker, FillHeart, teamIcon;

    /// The height of a row with this message.
    float heightFor(const GameFriendChatData&);
    void UpdateData(const std::string& friendshipId, const GameFriendChatData&);
    void showAge();  // how long ago the message was sent
    void HelpBtnClick();
    void OnButtonClick_ViewTeam();  // of an invitation

private:
    std::string friendshipId_;
    GameFriendChatData message_;
    std::unordered_map<std::string, float> heights_;  // of the texts that were measured
};

/// One sticker of the chooser.
class StickerButton : public Component {
    COMPONENT(StickerButton)
    ACTIONS(choose)

    std::function<void()> chosen;
    void choose() { chosen(); }
};

class GameFriendChatPopUpController : public PopOpenCloseAnim {
    COMPONENT_FROM(GameFriendChatPopUpController, PopOpenCloseAnim, titleText, avatar, list, pattern, inputField,
                   NoRecordFound, requestLife, requestLifeTimer, requestLifeTimerText, stickers, stickerList, newest)
    ACTIONS(OnSend_ChatMessage, OnButtonClick_Sticker, OnButtonClick_RequestLifeFromGameFriend, GoToBottom)

    Ref<Text> titleText, requestLifeTimerText;
    Ref<ProfilePictureController> avatar;
    Ref<LongList> list, stickerList;
    Ref<PlaymatePrivateMessage> pattern;
    Ref<TextField> inputField;
    Ref<Object> NoRecordFound, requestLife, requestLifeTimer, stickers;
    Ref<Object> newest;  // jumps to the newest message

    void OnOpenPopUp(const GameFriendshipData&);
    void OnSend_ChatMessage();
    void OnButtonClick_Sticker();
    void SelectedEmojiSticker(int emojiIndex);
    void OnButtonClick_RequestLifeFromGameFriend();
    void GoToBottom();

    void onCreated() override;
    void onOpening() override;
    void onClosed() override;

private:
    void showMessages();
    Routine loadTeams();
    Routine keepAgesCurrent();
    void offerNewest();
    void send(MessageType, const std::string& text);
    void SetRequestTimerUI();
    const GameFriendChatData& message(int index) const {
        return shown_.gameFriendChatDatas.at(messages_[size_t(index)]);
    }

    GameFriendshipData shown_;
    std::vector<size_t> messages_;  // those of the chat that have a row
    Routine hidingNewest_, ages_;
    std::unique_ptr<BaseTimer> heartRequestTimer;
};

}  // namespace vantorel
