/*
 * Shows the chests of the food rush and pays them by single tap, all at once or on closing.
 * refresh() redraws the popup from the event's record and follows each change. Closing goes
 * through GiveRemainingRewards(): if it pays something, leave() waits until the rewards have been
 * shown, otherwise it runs at once.
 */
#include "events/solo/food_rush/food_rush_event_controller.h"

#include "core/diagnostics/debug_class.h"
#include "core/store/sprefs.h"
#include "events/framework/event_ui_button.h"
#include "progression/map/auto_open_level_panel.h"
#include "ui/preference_keys.h"
#include "ui/prompts/new_alert_popup_controller.h"

namespace vantorel {

DEFINE_COMPONENT(FoodRushEventController)

void FoodRushEventController::onCreated() {
    progress->claimAll = [this] { event().timer().UnlockedBtnClick([this] { GiveRemainingRewards(); }); };
    progress->claimTapped.listen(*this, [this](int chest) {
        event().timer().UnlockedBtnClick([chest] { event().GiveRewardForSpecificChest(chest); });
        refresh();
    });
}

void FoodRushEventController::onOpening() {
    isrewardRunning = false;
    refresh();
}

/// The run may end while the popup is open.
void FoodRushEventController::onUpdate(float) {
    // refresh() stores the new state in wasRunning_, so the end of a run redraws the popup once
    // and not at every frame.
    if (wasRunning_ && !event().IsEventIsRunning()) refresh();
}

void FoodRushEventController::refresh() {
    wasRunning_ = event().IsEventIsRunning();
    const auto datas = FoodRushEvent::GetFoodRushDatas();
    progress->show(event().chests(), datas ? datas->TotalCustomerServed : 0);
    CollectHandObj->setActive(event().hasPrize() && SPrefs::GetInt(PreferenceKeys::Hint) == 0);
}

bool FoodRushEventController::GiveRemainingRewards() {
    // With a wrong clock nothing is paid. The popup can still close, and the chests keep waiting
    // in the record.
    if (NewAlertPopupController::CheckServerTimeIsMisMatched()) return false;
    const auto shown = event().GiveRemainingRewards();
    if (!shown) return false;
    // Until the rewards have been shown, the close button does nothing, so leave() isn't called
    // twice.
    isrewardRunning = true;
    refresh();
    shown->listen(*this, [this] { leave(); });
    return true;
}

void FoodRushEventController::CloseEventPanel() {
    if (!isrewardRunning && !GiveRemainingRewards()) leave();
}

/// Opens the next level's start popup, except when the arrival queue has opened this one.
void FoodRushEventController::leave() {
    isrewardRunning = false;
    // This is read before ClosePanel(), while the popup still counts as open.
    const bool hasOpenedItself = event().button() && event().button()->isPanelOpen;
    ClosePanel();
    if (!hasOpenedItself && AutoOpenLevelPanel::instance) AutoOpenLevelPanel::instance->Play();
}

void FoodRushEventController::addFive() {
    if (!CheckQNL_STORE::CheckIsTester()) return;
    // The customers count only during a run, as those of a won level do.
    event().GameCompleted(5);
    refresh();
}

}  // namespace vantorel
