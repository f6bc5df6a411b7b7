// Tells the player on the map that somebody asks to be friends.
#pragma once
#include <string>

#include "core/vantorel.h"
#include "engine/motion/tween.h"
#include "engine/ui/text.h"
#include "social/friends/profile_picture_controller.h"

namespace vantorel {

/// A card at the edge of the map. It doesn't cover what the player is doing.
class PlaymateFriendsNotificationPopUp : public Component {
    COMPONENT(PlaymateFriendsNotificationPopUp, popUpTargetUIObject, userNameText, profilePictureController, genderSet)
    ACTIONS(OnButtonClick_Accept, OnButtonClick_Reject, OnButtonClick_OnRequestPopupOpen,
            OnButtonClick_TapOnUserProfile)

    static inline Ref<PlaymateFriendsNotificationPopUp> Instance;

    Ref<Object> popUpTargetUIObject;
    Ref<Text> userNameText;
    Ref<ProfilePictureController> profilePictureController;
    Ref<Image> genderSet;

    void OnButtonClick_Accept() { answer(true); }
    void OnButtonClick_Reject() { answer(false); }
    void OnButtonClick_OnRequestPopupOpen();
    void OnButtonClick_TapOnUserProfile();

    void OnHidePopUp();  // the request stays in the list of the playmates

    void onWake() override;

private:
    void showNewRequest();
    void OnShowPopUp(const Player& sender);
    void answer(bool accept);

    std::string sender_;  // empty while no request is shown
    double shownAt_ = 0;  // in real time
    Tween scaling_;
};

}  // namespace vantorel
