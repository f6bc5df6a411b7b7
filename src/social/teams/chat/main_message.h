// The row of a message in the team chat and in private chats. The template social/teams/message has a block for each
// kind of message.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "records/chat/message_types_class.h"
#include "social/friends/profile_picture_controller.h"

namespace vantorel {

/// How much room a type of message needs. A text message adds the height of its text.
struct ChatMessageHeightMap {
    MessageType chatMessageType = MessageType::ChatType;
    float height = 0;
    RECORD(ChatMessageHeightMap, chatMessageType, height)
};

class MainMessage : public Component {
    COMPONENT(MainMessage, chatMessageHeightMaps, avatar, bubble, playerName, goldenName, passedTime, mark, words,
              sticker, heart, heartText, FillHeart, HeartCount, HeartButton, HeartLabel, HeartInbox, team, teamText,
              teamIcon, cookPass, cookPassText, RewardAmountText, ClaimBtn, ClaimText, notice, noticeText, joinRequest,
              joinText, YesBtn)
    ACTIONS(SendAgainClick, HelpBtnClick, InboxBtnClick, OnButtonClick_ViewTeam, ClaimCookPassClick,
            RequestToJoinYesClick, RequestToJoinNoClick)

    std::vector<ChatMessageHeightMap> chatMessageHeightMaps;

    // The messages in a bubble, at the left for others and at the right for the player.
    Ref<ProfilePictureController> avatar;
    Ref<Object> bubble;
    Ref<Text> playerName, goldenName, passedTime;
    Ref<Image> mark;  // of a message that isn't stored yet
    Ref<Text> words;
    Ref<Image> sticker;
    Ref<Object> heart;  // a request for lives
    Ref<Text> heartText, HeartCount, HeartLabel;
    Ref<Image> FillHeart;
    Ref<Button> HeartButton;
    Ref<Object> HeartInbox;  // leads from the player's own request to the lives that have arrived
    Ref<Object> team;        // an invitation to a team
    Ref<Text> teamText;
    Ref<Image> teamIcon;
    Ref<Object> cookPass;  // a gift from the buyer of a season pass
    Ref<Text> cookPassText, RewardAmountText, ClaimText;
    Ref<Button> ClaimBtn;

    // The messages across the chat.
    Ref<Object> notice, joinRequest;
    Ref<Text> noticeText, joinText;
    Ref<Button> YesBtn;

    /// Gives a life to the sender, and answers whether that has worked.
    std::function<Answer<bool>(const MessageTypesClass&, Ref<Object> flyFrom)> help;

    /// Returns the height of the row for a message, with its gap.
    float heightFor(const MessageTypesClass&);
    void UpdateData(const ChatMessage&);
    void showAge();  // how long ago the message was sent

    void SendAgainClick();
    void HelpBtnClick();
    void InboxBtnClick();
    void OnButtonClick_ViewTeam();
    void ClaimCookPassClick();
    void RequestToJoinYesClick();
    void RequestToJoinNoClick();

private:
    float widestText() const;
    float widestAge();
    void showBubble(const Player&, bool isMine, float content);
    void showDelivery();
    void showNotice(const char* sentence, const char* colour, const std::string& name);
    void showHeart(bool isMine);
    void showTeam(const LBUserDetail& sender);
    void showCookPass(bool isMine, const std::string& name);
    void run(Answer<bool>);

    ChatMessage message_;
};

}  // namespace vantorel
