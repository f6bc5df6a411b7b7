// A small tooltip that pops up over something locked and hides itself again.
#pragma once
#include "core/vantorel.h"
#include "engine/motion/tween.h"
#include "engine/view/canvas.h"

namespace vantorel {

class EventComingSoonScript : public Component {
    COMPONENT(EventComingSoonScript, MyPanel, MyCanvasGroup, CustomEase)
    ACTIONS(OpenComingSoonTextAnim, ClosePanel)

    Ref<Object> MyPanel;  // nothing happens unless it and the group are set
    Ref<Group> MyCanvasGroup;
    Ease CustomEase = Ease::Linear;

    void OpenComingSoonTextAnim();
    void ClosePanel();

    void onWake() override { hide(); }

private:
    void hide();
    Tween scaling_, fading_;
};

}  // namespace vantorel
