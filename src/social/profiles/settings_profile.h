// The player's portrait and name in the settings, with a button to edit them.
#pragma once
#include "core/vantorel.h"
#include "engine/ui/text.h"
#include "social/friends/profile_picture_controller.h"

namespace vantorel {

class SettingsProfile : public Component {
    COMPONENT(SettingsProfile, profilePictureController, EditName, editButton)
    ACTIONS(ProfileEditBtnClick)

    Ref<ProfilePictureController> profilePictureController;
    Ref<Text> EditName;      // optional, like the button
    Ref<Object> editButton;  // hidden in scenes without the editor

    void ProfileEditBtnClick();
    void onWake() override;
    void onEnable() override { UpdateProfile(); }

private:
    void UpdateProfile();
};

/// The player's portrait in the community popup. A tap opens the editor, but only after signing in.
class ProfileBtnClickScript : public SettingsProfile {
    COMPONENT_FROM(ProfileBtnClickScript, SettingsProfile)
    ACTIONS(OnClick)

    void OnClick();
};

}  // namespace vantorel
