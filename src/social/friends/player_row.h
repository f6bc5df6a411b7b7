// A row of a list that shows players, with the buttons that fit the player's relation to this one:
//
//     row.need<FriendsRequest_LbUserDetails>().SetData(player, friendRequestType(player->ID));
#pragma once
#include <string>

#include "core/vantorel.h"
#include "engine/ui/text.h"
#include "social/friends/profile_picture_controller.h"

namespace vantorel {

ENUM(FriendRequestType, Add = 0, Accept = 1, Reject = 2, AskToAdd = 3, RequestSent = 4, InviteFBFriend = 5, Invited = 6,
     Chat = 7)

/// Returns how the player stands to this one.
FriendRequestType friendRequestType(const std::string& userId);

/// Opens the private chat. A friend of the social network becomes a friend first, behind the spinner.
void openChatWith(const std::string& userId);

/// Returns true, and shows a toast, when the device is offline or the player is a guest.
bool refusesFriends();

/// The template social/friends/player_row. It follows the player and the new messages by itself, so a list only has to
/// fill it again when the buttons may change.
class FriendsRequest_LbUserDetails : public Component {
    COMPONENT(FriendsRequest_LbUserDetails, profilePicture, UserName, SloganText, Level, RankText, RankImg, Gender,
              Online, FBIcon, vipTag, RequestBtn, AcceptBtn, RejectBtn, RequestSentBtn, InviteBtn, InvitedBtn, ChatBtn,
              Notification, MsgCount)
    ACTIONS(requestClick, acceptClick, rejectClick, InviteClick, ChatClick, AboutClick)

    Ref<ProfilePictureController> profilePicture;
    Ref<Text> UserName, SloganText, Level, RankText, MsgCount;
    Ref<Image> RankImg, Gender;
    Ref<Object> FBIcon;  // marks a friend of the social network
    Ref<Object> Online, vipTag, RequestBtn, AcceptBtn, RejectBtn, RequestSentBtn, InviteBtn, InvitedBtn, ChatBtn;
    Ref<Object> Notification;  // the number of unread messages

    Player userDetail;

    /// `rank` counts from 0 and shows a medal or a number. -1 shows neither.
    void SetData(const Player&, FriendRequestType, int rank = -1);
    void SetRequestBtns(FriendRequestType);

    void requestClick();
    void acceptClick();
    void rejectClick();
    void InviteClick();
    void ChatClick();
    void AboutClick();  // a playmate's small card, and the profile of anybody else

    void onWake() override;
    void onEnable() override;
    void onDisable() override;

private:
    void showPlayer();
    /// Shows `during` until the store has answered, and then a toast.
    void act(const Answer<bool>&, FriendRequestType during, const std::string& toast);

    float top_ = 0, middle_ = 0;  // the name's positions
};

}  // namespace vantorel
