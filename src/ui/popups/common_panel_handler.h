// Holds the panels that any scene can show over its own popups.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/world.h"

namespace vantorel {

class RewardInfoPopUp;  // defined in the module rewards
class TutorialView;

/// Its canvas outlives scenes. A module adds its panels to MainScene/MainSceneObjects/CommonPanels.
class CommonPanelHandler : public Component {
    COMPONENT(CommonPanelHandler)

    static inline Ref<CommonPanelHandler> instance;

    Ref<RewardInfoPopUp> MessageRewardInfoPopup;  // the speech bubble that all features share
    Ref<TutorialView> tutorialView;

    void onWake() override { firstWins(instance, *this); }
};

}  // namespace vantorel
