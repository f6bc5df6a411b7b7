// What the level screen shows: the map of a truck, or over it the list of all trucks.
#pragma once
#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "engine/scene/component.h"
#include "engine/scene/routine.h"

namespace vantorel {

class LevelsAndTruckViewController : public Component {
    COMPONENT(LevelsAndTruckViewController)
    ACTIONS(StartLoadingTruckSelection)

    static inline Ref<LevelsAndTruckViewController> instance;

    /// The map of a truck that the player owns, at the level that comes next.
    void StartLoadingLevelSelection(int truck);
    void StartLoadingTruckSelection();
    /// The same behind the loading screen; for a truck that is still locked, what it takes to open it.
    void OpenTruck(int truck);

    /// Neither the loading screen nor a panel lies over it.
    static bool IsInView();

    /// The map was laid out, for another truck or after a change.
    Signal<> shown;

    void onWake() override;
    void onStart() override;

private:
    Routine change(int truck);
};

}  // namespace vantorel
