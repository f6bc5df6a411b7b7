// A help panel: the screen darkens, and then an animation brings in the explanation. See docs/interface.md.
#pragma once
#include <string>

#include "core/vantorel.h"
#include "engine/motion/animator.h"
#include "engine/scene/routine.h"
#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "ui/widgets/entrances.h"

namespace vantorel {

/// Base its object on the template ui/hints/help_panel. It counts as an open popup while it is switched on.
class BaseHintUIView : public Component {
    COMPONENT(BaseHintUIView, imageFadeInAnimation, continueButton, bgImage, hintInAnimator, hintInAnimationID)
    ACTIONS(OnButtonClick_ShowHint, OnButtonClick_ClosePanel, OnPlayInAnimation, OnPlayOutAnimation)

    Ref<ImageFadeInAnimation> imageFadeInAnimation;
    Ref<Button> continueButton;  // takes taps only when the animation has ended
    Ref<Image> bgImage;
    Ref<Animator> hintInAnimator;   // on the content
    std::string hintInAnimationID;  // the clip that brings the content in

    void OnButtonClick_ShowHint();  // opens the panel with the calendar button
    void OnButtonClick_ClosePanel();
    void OnPlayInAnimation();
    void OnPlayOutAnimation();
    float GetAnimationTime() const { return hintInAnimator->length(hintInAnimationID); }

    void onEnable() override;
    void onDisable() override;

private:
    Routine animateIn();
    Routine opening_;
};

}  // namespace vantorel
