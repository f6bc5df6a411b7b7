// Points at a newly unlocked booster on the start popup, once for each booster.
#pragma once
#include <vector>

#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/scene/routine.h"
#include "ui/hints/sequential_hint_controller.h"

namespace vantorel {

struct BoosterHintClass {
    RewardType BoosterType = RewardType::NoBurn;
    Ref<SequentialHintController> hintController;
    RECORD(BoosterHintClass, BoosterType, hintController)
};

class BoostersHintController : public Component {
    COMPONENT(BoostersHintController, HintList)
    ACTIONS(ActivateSingleBoosterHint)

    std::vector<BoosterHintClass> HintList;

    /// Starts the first hint that is due, and gives one booster if the player has none. Only the first call counts.
    void ActivateSingleBoosterHint();

    // It starts when the popup is first shown. The toggles have made their larger gift by then.
    void onStart() override { ActivateSingleBoosterHint(); }

private:
    Routine WaitForSetBtns();
    bool hasRun_ = false;
};

}  // namespace vantorel
