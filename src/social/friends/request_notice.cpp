#include "social/friends/request_notice.h"

#include "engine/motion/tween.h"
#include "social/data/all_users.h"
#include "social/friends/game_friends_manager.h"
#include "ui/language/localization.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

DEFINE_COMPONENT(PlaymateFriendsNotificationPopUp)

void PlaymateFriendsNotificationPopUp::onWake() {
    auto& friends = state<GameFriendsManager>();
    friends.onRequestReceived.listen(*this, [this](const GameFriendRequest& request) { OnShowPopUp(request); });
    friends.onGameFriendsDataChanged.listen(*this, [this] {
        if (!sender_.empty() && !state<GameFriendsManager>().IsUserRequested(sender_)) OnHidePopUp();
    });
}

void PlaymateFriendsNotificationPopUp::OnShowPopUp(const GameFriendRequest& request) {
    const Player player = AllUsers::GetUserDetail(request.sentFromUser);
    if (!player || !sender_.empty()) return;
    sender_ = player->ID;
    userNameText->text = GetLocalizedString("{0} wants to be your playmate!", player->DisplayName);
    popUpTargetUIObject->setActive(true);
    profilePictureController->SetData(player);
}

void PlaymateFriendsNotificationPopUp::OnHidePopUp() {
    sender_.clear();
    popUpTargetUIObject->setActive(false);
}

void PlaymateFriendsNotificationPopUp::answer(bool accept) {
    auto& friends = state<GameFriendsManager>();
    run(lastingHost(),
        [accept, result = accept ? friends.AcceptGameFriendRequest(sender_)
                                 : friends.DeleteGameFriendRequest(sender_)]() -> Routine {
            const bool done = co_await result;
            ToastMessageController::ShowToastMessage(!done    ? "Something Went Wrong! Please Try Again Later!"
                                                     : accept ? "Friend Request Accepted!"
                                                              : "Friend Request Rejected!");
        });
    OnHidePopUp();
}

}  // namespace vantorel
