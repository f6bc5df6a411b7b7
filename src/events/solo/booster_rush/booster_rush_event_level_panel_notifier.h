// The banner on the start popup: the boosters that the booster rush lends for the level.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/motion/animator.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"

namespace vantorel {

/// Part of the template events/booster_rush/banner.
class BoosterRushEventLevelPanelNotifier : public Component {
    COMPONENT(BoosterRushEventLevelPanelNotifier, animator, boosters, time)

    Ref<Animator> animator;
    std::vector<Ref<Image>> boosters;
    Ref<Text> time;

    static void addToStartPopup();

    void onWake() override;

private:
    void ClosePanel() { animator->play("Booster_Out"); }
};

}  // namespace vantorel
