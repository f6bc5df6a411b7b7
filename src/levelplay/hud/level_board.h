// The board above the counter, which shows the progress towards the target and the remaining time or customers.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "ui/loading/rising_bar.h"

namespace vantorel {

/// Shows the progress towards the target. Only the icon of the level's target is active, and payments fly to it.
class TargetBoard : public Component {
    COMPONENT(TargetBoard, Coin, Dishes, Likes, ProgressText, LevelProgress, SliderImage, progressShiner,
              TargetCompleteParticle)

    Ref<Object> Coin, Dishes, Likes;
    Ref<Text> ProgressText;
    Ref<RisingBar> LevelProgress;
    Ref<Image> SliderImage;      // the fill of the progress bar
    Ref<Object> progressShiner;  // sparkles while the bar rises
    Ref<Object> TargetCompleteParticle;

    void onStart() override;
    void onUpdate(float) override;

private:
    void refresh();
};

class MainConstaintProgress : public Component {
    COMPONENT(MainConstaintProgress, picture, text, Slider, LowTimerRedBlink, MainConstrainPopUpTxt, ClosedTruck,
              SpecialConstraint)

    Ref<Image> picture;
    Ref<Text> text;
    Ref<RisingBar> Slider;            // the remaining time or customers
    Ref<Object> LowTimerRedBlink;     // blinks in the last seconds
    Ref<Text> MainConstrainPopUpTxt;  // the text of the warning bubble
    Ref<Object> ClosedTruck;          // shown once the last customer has arrived
    Ref<Image> SpecialConstraint;     // the special constraint's badge

    void onStart() override;

private:
    void refresh();
    void ShowMainConstrainPopUp(const std::string&);
    int most_ = 1;
};

}  // namespace vantorel
