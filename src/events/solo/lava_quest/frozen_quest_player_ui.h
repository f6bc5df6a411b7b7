// A figure of the lava quest: a portrait with arms and legs. Template events/solo/lava_quest/figure.
#pragma once
#include <string>

#include "core/vantorel.h"
#include "engine/base/random.h"
#include "engine/motion/animator.h"
#include "engine/ui/image.h"
#include "social/friends/new_profile_pic_script.h"

namespace vantorel {

class FrozenQuestPlayerUI : public Component {
    COMPONENT(FrozenQuestPlayerUI, playerProfile, newProfile, isSelf, limbs, rim, arrow, playerUIAnimator)

    Ref<Image> playerProfile;
    Ref<NewProfilePicScript> newProfile;  // the player's own photo, over the avatar
    bool isSelf = false;
    Ref<Object> limbs;       // the arms and legs
    Ref<Object> rim, arrow;  // mark the player's own figure
    Ref<Animator> playerUIAnimator;

    /// Shows a made-up player.
    void SetRandomProfilePic(Random&);
    /// Shows the player's own avatar or photo.
    void showSelf();
    void OnSetProfile(int avatarID);
    void SetScale(float direction);  // 1 faces left, and -1 right
    void PlayAnimation(const std::string& id) { playerUIAnimator->play(id); }

    void onEnable() override;
};

}  // namespace vantorel
