/*
 * Finds the first listed booster that has just been unlocked and whose hint isn't completed, tops
 * up an empty stock by one, and starts that hint.
 */
#include "progression/start/boosters_hint_controller.h"

#include <algorithm>
#include <utility>

#include "core/store/my_db.h"
#include "progression/start/my_booter_button.h"
#include "progression/start/new_level_panel.h"
#include "rewards/claim.h"

namespace vantorel {

DEFINE_COMPONENT(BoostersHintController)

void BoostersHintController::ActivateSingleBoosterHint() {
    // The flag is set before the search, so a call that finds nothing due also uses up the single
    // run.
    if (std::exchange(hasRun_, true)) return;
    const auto due = std::ranges::find_if(HintList, [](const BoosterHintClass& hint) {
        return isNewlyUnlocked(hint.BoosterType) && !hint.hintController->IsHintCompleted();
    });
    if (due == HintList.end()) return;
    if (MyDB::GetRewardData(due->BoosterType) < 1) {
        claim({.flyFrom = due->hintController->HintObjects.at(0).obj}, {{due->BoosterType, 1}}, NoMark);
        WaitForSetBtns();
    }
    due->hintController->ActivateHint(2);
}

/// Lets the toggles show the gift.
Routine BoostersHintController::WaitForSetBtns() {
    co_await seconds(1);
    NewLevelPanel::instance->SetBoosterBtns();
}

}  // namespace vantorel
