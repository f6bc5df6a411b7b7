// Squashes and stretches a button when it is pressed or tapped, in one of four styles.
#pragma once
#include "core/vantorel.h"
#include "engine/motion/tween.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"

namespace vantorel {

/// Every button has the first style already (see startUi). Add this to a button for another style or sound:
/// <NewButtonClickEffectScript ChoosenClickEffectType="ClickEffect2"/>
class NewButtonClickEffectScript : public Component {
    COMPONENT(NewButtonClickEffectScript, AnimatableObject, ChoosenDetectType, SoundType, ChoosenClickEffectType)
    ACTIONS(DirectPlayClickEffect)
    INNER_ENUM(DetectType, PointDown = 0, Click = 1)
    INNER_ENUM(Sound, CommonTap = 0, LevelSelectionTap = 1, NoSound = 2, BoosterTap = 3)
    INNER_ENUM(ClickEffectType, ClickEffect1 = 0, ClickEffect2 = 1, ClickEffect3 = 2, ClickEffect4 = 3)

    Ref<Object> AnimatableObject;  // defaults to the component's own object
    DetectType ChoosenDetectType = DetectType::PointDown;
    Sound SoundType = Sound::CommonTap;  // despite its name, NoSound plays the booster sound
    ClickEffectType ChoosenClickEffectType = ClickEffectType::ClickEffect1;

    void DirectPlayClickEffect();  // plays the effect without a touch
    /// Returns the scale at a time after the press. It is 1 once the effect is over.
    static Vec2 scaleAt(ClickEffectType, float seconds);

    void onWake() override;
    void onUpdate(float) override;

private:
    bool wasPressed_ = false;
    Tween moving_;
};

}  // namespace vantorel
