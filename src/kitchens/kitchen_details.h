// Small components for a kitchen's template. The actions are meant for the events of animation clips.
#pragma once
#include <string>

#include "engine/motion/animator.h"
#include "levelplay/stations/auto_machine.h"
#include "levelplay/stations/non_auto_item_script.h"

namespace vantorel {

/// Covers a part of a machine that an upgrade opens, such as a second oven.
class LockCover : public Component {
    COMPONENT(LockCover, item, opensAt, covered)

    Ref<Item> item;
    int opensAt = 1;           // the upgrade level from which the cover is hidden
    Ref<InputButton> covered;  // takes no taps until then

    void onStart() override;
};

/// Goes beside an Animator, below an Item.
class MachineAnimationEvents : public Component {
    COMPONENT(MachineAnimationEvents)
    ACTIONS(SpeedController, SetName)

    void SpeedController();  // fits the animator's speed to the item's cook time
    void SetName(const std::string& name) { object().name = name; }
};

/// Draws attention to a row of plates, at most once a second.
class PlatePulse : public Component {
    COMPONENT(PlatePulse, CommanClickAnime)
    ACTIONS(PlateAnime)

    Ref<Animator> CommanClickAnime;  // plays the state "ClickAnimation"

    void PlateAnime();

private:
    bool IsAnimated = false;
};

/// A plate that is shown only while an animation needs it.
class DecorativePlate : public Component {
    COMPONENT(DecorativePlate, AnimationPlate, IsAnimationPlateOff)
    ACTIONS(AnimaetionPlateDesble, AnimaetionPlateEnble)

    Ref<Object> AnimationPlate;
    bool IsAnimationPlateOff = true;  // false: it is never hidden

    void AnimaetionPlateDesble();
    void AnimaetionPlateEnble() { AnimationPlate->scale = {1, 1}; }
};

/// Adds rice to the first plate that has a shrimp, even when the cooker has none ready.
class RiceJoiner : public Component {
    COMPONENT(RiceJoiner, station, cooker)
    ACTIONS(RiceOnPlate)

    Ref<NonAutoItemScript> station;
    Ref<AutoMachine> cooker;

    void RiceOnPlate();
};

}  // namespace vantorel
