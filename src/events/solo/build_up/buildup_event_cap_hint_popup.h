// Explains the build-up event in three steps, between two lanterns that come down.
#pragma once
#include "engine/motion/tween.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class BuildupEventCapHintPopup : public PopOpenCloseAnim {
    COMPONENT_FROM(BuildupEventCapHintPopup, PopOpenCloseAnim, leftLight, rightLight)
    ACTIONS(leave)

    Ref<Object> leftLight, rightLight;

    /// Pulls the lanterns up, and then closes. The buttons and the back key call it.
    void leave();

    void onOpening() override;
    void onClosed() override;

private:
    Tween moveLights(float y);
    Tween sequence;
    bool isLeaving_ = false;
};

}  // namespace vantorel
