// The guide: the chef who welcomes the player and stands beside a tutorial's message. Her template is ui/guide.
#pragma once
#include <string_view>

#include "core/vantorel.h"
#include "engine/data/describe.h"
#include "engine/scene/object.h"

namespace vantorel {

/// Her parent decides how she behaves. Under one named "Character" she idles without her disc, under one named
/// "CharacterSuggetion" she keeps the template's clip, and anywhere else she plays a random clip. Under a level's
/// camera, which has the tag "MainCamera", she keeps instant cooking on.
class MaskAnimationHandle : public Component {
    COMPONENT(MaskAnimationHandle, CharacterNormal, CharacterFlipped, isTapToContinue, CurrentState)
    ACTIONS(PlayRandomAnimation, PlayIdleAnimation, DisableBlueCircle, SetOnHandAnimation, SetOffHandAnimation)
    INNER_ENUM(ThisAnimationState, Idle, Idle_EB, Random1, Random2, Random3, Random4, Random5, Sad)

    Ref<Object> CharacterNormal, CharacterFlipped;               // switch one of them on
    bool isTapToContinue = false;                                // true: her pointing hand stays hidden
    ThisAnimationState CurrentState = ThisAnimationState::Idle;  // each member is the name of a clip

    void PlayRandomAnimation();  // from Idle to Random4
    void PlayIdleAnimation() { play(ThisAnimationState::Idle); }
    void DisableBlueCircle();
    /// Shows the pointing hand, which is the object's second child, once the level's intro is over.
    void SetOnHandAnimation();
    void SetOffHandAnimation();

    void onEnable() override;
    void onStart() override;
    void onDestroy() override;

private:
    void play(ThisAnimationState);
    void hidePart(std::string_view name);
    bool controlsInstantCooking() const;
};

}  // namespace vantorel
