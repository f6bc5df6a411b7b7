// What any scene may show at any time, over its own panels.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/world.h"

namespace vantorel {

class RewardInfoPopUp;  // of the room rewards

/// The canvas of these panels, which outlives scenes. Rooms add theirs to MainScene/MainSceneObjects/CommonPanels.
class CommonPanelHandler : public Component {
    COMPONENT(CommonPanelHandler)

    static inline Ref<CommonPanelHandler> instance;

    Ref<RewardInfoPopUp> MessageRewardInfoPopup;  // the speech bubble for everybody

    void onWake() override { firstWins(instance, *this); }
};

}  // namespace vantorel
