// The popup of the food rush.
#pragma once
#include "engine/scene/game.h"
#include "events/framework/event_progress.h"
#include "events/solo/food_rush/food_rush_event.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class FoodRushEventController : public PopOpenCloseAnim {
    COMPONENT_FROM(FoodRushEventController, PopOpenCloseAnim, progress, CollectHandObj)
    ACTIONS(CloseEventPanel, addFive)

    Ref<EventProgress> progress;
    Ref<Object> CollectHandObj;  // points at the button while it says "Claim"

    /// Pays the reached chests first. Then it leads on to the next level.
    void CloseEventPanel();
    void addFive();  // for testers; does nothing on other devices

    void onCreated() override;
    void onOpening() override;
    void onUpdate(float) override;

private:
    static FoodRushEvent& event() { return *state<StartChecks>().find<FoodRushEvent>(); }
    void refresh();
    bool GiveRemainingRewards();
    void leave();
    bool isrewardRunning = false, wasRunning_ = false;
};

}  // namespace vantorel
