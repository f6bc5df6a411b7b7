/*
 * Shows new friend requests on a card, one after another, and sends the player's answer. Requests
 * come from the manager's newRequests queue, and each is taken off it before it is shown. The
 * field sender_ ties the parts together: showing sets it, and hiding clears it at once, while the
 * object stays active until it has shrunk. Only then does the next request follow.
 */
#include "social/friends/request_notice.h"

#include "engine/input/recent_buttons.h"
#include "engine/scene/game.h"
#include "social/data/all_users.h"
#include "social/data/team_module_scriptable.h"
#include "social/friends/friend_search_popup.h"
#include "social/friends/game_friends_manager.h"
#include "social/name_in_sentence.h"
#include "social/profiles/about_user_popup.h"
#include "ui/language/localization.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

DEFINE_COMPONENT(PlaymateFriendsNotificationPopUp)

namespace {
constexpr float ScaleSeconds = .2f;
}  // namespace

void PlaymateFriendsNotificationPopUp::onWake() {
    Instance = this;
    auto& friends = state<GameFriendsManager>();
    friends.onGameFriendsDataChanged.listen(*this, [this] {
        // The request can disappear while its card is up. The card then closes without sending an
        // answer.
        if (!sender_.empty() && !state<GameFriendsManager>().IsUserRequested(sender_)) OnHidePopUp();
        showNewRequest();
    });
    showNewRequest();
}

/// Shows one card at a time. The next request waits until the card is gone, so that a double tap doesn't answer both.
void PlaymateFriendsNotificationPopUp::showNewRequest() {
    auto& friends = state<GameFriendsManager>();
    // Requests whose sender can't be looked up, or that no longer stand, are dropped and the loop
    // goes on. OnShowPopUp activates the object, which ends it.
    while (!popUpTargetUIObject->active() && !friends.newRequests.empty()) {
        const Player sender = AllUsers::GetUserDetail(friends.newRequests.front().sentFromUser);
        friends.newRequests.erase(friends.newRequests.begin());
        if (sender && friends.IsUserRequested(sender->ID)) OnShowPopUp(sender);
    }
}

void PlaymateFriendsNotificationPopUp::OnShowPopUp(const Player& player) {
    sender_ = player->ID;
    userNameText->text = GetLocalizedString("{0} wants to be your playmate!", nameInSentence(player->DisplayName));
    genderSet->picture = socialScreens().GetGenderSprite(player->Gender == "Male" ? 1 : 2);
    genderSet->object().setActive(player->Gender == "Male" || player->Gender == "Female");
    scaling_.kill();
    popUpTargetUIObject->setActive(true);
    shownAt_ = gameClock().realTime;
    popUpTargetUIObject->scale = {0, 0};
    scaling_ = scaleTo(*popUpTargetUIObject, 1, ScaleSeconds);
    profilePictureController->SetData(player);
}

void PlaymateFriendsNotificationPopUp::OnHidePopUp() {
    if (sender_.empty()) return;
    sender_.clear();
    // A card closed within its first 0.2 seconds is still growing. Without this, two tweens would
    // change the scale at once.
    scaling_.kill();
    scaling_ = scaleTo(*popUpTargetUIObject, 0, ScaleSeconds).of(*this).then([this] {
        popUpTargetUIObject->setActive(false);
        showNewRequest();
    });
}

/// Shows all requests.
void PlaymateFriendsNotificationPopUp::OnButtonClick_OnRequestPopupOpen() {
    // Must be empty before the card has shrunk, or the callback in OnHidePopUp would bring up the
    // next one.
    state<GameFriendsManager>().newRequests.clear();
    OnHidePopUp();
    openPopup<FriendsRequestPopupController>();
}

void PlaymateFriendsNotificationPopUp::OnButtonClick_TapOnUserProfile() {
    if (const Player player = AllUsers::GetUserDetail(sender_)) getPopup<AboutUserPopup>().open(player);
}

void PlaymateFriendsNotificationPopUp::answer(bool accept) {
    if (sender_.empty() || gameClock().realTime < shownAt_ + ReactionTime) return;  // it was for the last card
    auto& friends = state<GameFriendsManager>();
    // The request is made while the lambda is being built, so sender_ is still set. OnHidePopUp
    // clears it below, without waiting for the result.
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
