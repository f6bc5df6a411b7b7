// The board above the counter: how much of the target is reached, and how much time or how many customers are left.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "ui/loading/rising_bar.h"

namespace vantorel {

/// What customers give flies to the one of the three pictures that is shown.
class TargetBoard : public Component {
    COMPONENT(TargetBoard, Coin, Dishes, Likes, ProgressText, LevelProgress, SliderImage, progressShiner,
              TargetCompleteParticle)

    Ref<Object> Coin, Dishes, Likes;
    Ref<Text> ProgressText;
    Ref<RisingBar> LevelProgress;
    Ref<Image> SliderImage;      // its fill
    Ref<Object> progressShiner;  // sparkles while it rises
    Ref<Object> TargetCompleteParticle;

    void onStart() override;
    void onUpdate(float) override;

private:
    void follow();
};

class MainConstaintProgress : public Component {
    COMPONENT(MainConstaintProgress, picture, text, Slider, LowTimerRedBlink, MainConstrainPopUpTxt, ClosedTruck,
              SpecialConstraint)

    Ref<Image> picture;
    Ref<Text> text;
    Ref<RisingBar> Slider;            // what is left
    Ref<Object> LowTimerRedBlink;     // in the last seconds
    Ref<Text> MainConstrainPopUpTxt;  // in a bubble that pops up
    Ref<Object> ClosedTruck;          // the sign that tells that nobody else will come
    Ref<Image> SpecialConstraint;     // the badge

    void onStart() override;

private:
    void follow();
    void ShowMainConstrainPopUp(const std::string&);
    int most_ = 1;
};

}  // namespace vantorel
