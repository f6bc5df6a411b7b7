// A player's portrait, for every list and popup that shows players. A tap opens the player's profile.
//
//     <object id="Avatar" template="social/avatar" at="20 12 120 120"/>
//
//     avatar->SetData(player);
#pragma once
#include <functional>
#include <string>

#include "core/vantorel.h"
#include "engine/ui/image.h"
#include "records/players/lb_user_detail.h"
#include "social/friends/new_profile_pic_script.h"

namespace vantorel {

class ProfilePictureController : public Component {
    COMPONENT(ProfilePictureController, AvtarImgSprite, FrameImg, newProfile, isMine, IsMineFixed)
    ACTIONS(OnButtonClick)

    Ref<Image> AvtarImgSprite, FrameImg;
    Ref<NewProfilePicScript> newProfile;  // lies over the avatar
    bool isMine = false;                  // stands for the player
    bool IsMineFixed = false;             // always shows the player's own photo

    Player userDetail;
    /// A tap opens the player's profile. CloseCallback is called when it has opened, so that the screen with the
    /// portrait can close, and OpenCallback when the profile closes.
    std::function<void()> OpenCallback, CloseCallback;

    void SetData(const Player&);  // a null player changes nothing
    std::string GetProfilePicLink() const;
    void OnButtonClick();

    void onEnable() override;

private:
    Routine LoadData();
    void openProfile(const Player&);
};

/// state<ProfileOpener>(): the profile popup sets this.
struct ProfileOpener {
    std::function<void(const Player&, std::function<void()> opened, std::function<void()> closed)> open;
};

}  // namespace vantorel
