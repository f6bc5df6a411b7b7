// Switches the main screen between the map of one truck and the list of all trucks.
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

    /// Shows the map of an unlocked truck, scrolled to the next level to play.
    void StartLoadingLevelSelection(int truck);
    void StartLoadingTruckSelection();
    /// Switches to a truck's map behind the loading screen. For a locked truck it shows how to unlock it instead.
    void OpenTruck(int truck);

    /// True if neither the loading screen nor a popup covers the map.
    static bool IsInView();

    /// Raised each time that the map is laid out, for another truck or after a change.
    Signal<> shown;

    void onWake() override;
    void onStart() override;

private:
    Routine change(int truck);
};

}  // namespace vantorel
