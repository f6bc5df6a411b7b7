// The board above the counter, which shows the progress towards the target and the remaining time or customers.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "ui/loading/rising_bar.h"

namespace vantorel {

/// Shows the progress towards the target. The level counts an earning at once, but the board only when it has landed.
class TargetBoard : public Component {
    COMPONENT(TargetBoard, icon, Coin, Dishes, Likes, ProgressText, LevelProgress, SliderImage, progressShiner,
              TargetCompleteParticle, goalReached)

    static inline Ref<TargetBoard> instance;

    Ref<Object> icon;                 // where earnings land
    Ref<Object> Coin, Dishes, Likes;  // the icon's pictures; only that of the level's target is active
    Ref<Text> ProgressText;
    Ref<RisingBar> LevelProgress;
    Ref<Image> SliderImage;      // the fill of the progress bar
    Ref<Object> progressShiner;  // sparkles while the bar rises
    Ref<Object> TargetCompleteParticle;
    Ref<Object> goalReached;  // says why the level goes on although the bar is full

    /// Leaves an amount that the level has counted in this frame out of the display, until it lands.
    void holdBack(int amount) { underWay_ += amount; }
    void land(int amount);
    bool hasAllLanded() const { return underWay_ == 0; }

    void onWake() override;
    void onStart() override;
    void onLateUpdate(float) override;

private:
    void show(int achieved);
    int underWay_ = 0, shown_ = 0;
};

class MainConstaintProgress : public Component {
    COMPONENT(MainConstaintProgress, picture, text, Slider, LowTimerRedBlink, MainConstrainPopUpTxt, ClosedTruck,
              SpecialConstraint, wellDone)

    Ref<Image> picture;
    Ref<Text> text;
    Ref<RisingBar> Slider;            // the remaining time or customers
    Ref<Object> LowTimerRedBlink;     // blinks in the last seconds
    Ref<Text> MainConstrainPopUpTxt;  // the text of the warning bubble
    Ref<Object> ClosedTruck;          // shown once the last customer has arrived
    Ref<Image> SpecialConstraint;     // the special constraint's badge
    Ref<Object> wellDone;             // fills the wait for the result after the last customer of a won level

    void onStart() override;

private:
    void refresh();
    void ShowMainConstrainPopUp(const std::string&);
    int most_ = 1;
};

}  // namespace vantorel
