// A few extra diamonds on the "level complete" popup.
#pragma once
#include "core/vantorel.h"
#include "engine/motion/animator.h"
#include "engine/ui/text.h"

namespace vantorel {

/// Its object is switched off unless the setting `progression.diamondBonus` is on.
class DiamondBonus : public Component {
    COMPONENT(DiamondBonus, RewardOBJ, RewardTxt)
    ACTIONS(ClickToClaim)

    Ref<Animator> RewardOBJ;
    Ref<Text> RewardTxt;

    void ClickToClaim();

    void onWake() override;

private:
    int RandomValue = 0;  // 0 once it is claimed
};

}  // namespace vantorel
