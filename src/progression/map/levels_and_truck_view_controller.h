// Switches the main screen between the map of one truck, the bonus rounds and the list of all trucks.
#pragma once
#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "engine/scene/component.h"
#include "engine/scene/routine.h"
#include "progression/downloads/truck_downloader.h"
#include "ui/arrival/arrival_panels.h"

namespace vantorel {

class LevelsAndTruckViewController : public Component, public IBasePanelOpenConditionInterface {
    COMPONENT(LevelsAndTruckViewController, downloader)
    ACTIONS(StartLoadingTruckSelection)

    static inline Ref<LevelsAndTruckViewController> instance;

    Ref<TruckDownloader> downloader;

    /// Shows the map of an unlocked truck, scrolled to the next level to play.
    void StartLoadingLevelSelection(int truck);
    /// The same from the list of trucks, which stays open until the map's pictures are ready.
    void chooseFromList(int truck) { showWhenReady(truck, false); }
    /// Shows the bonus rounds in place of the map. They stay until the player chooses a truck.
    void StartLoadingBonusLevel();
    void StartLoadingTruckSelection();
    /// Switches to a truck's map behind the loading screen. For a locked truck it shows how to unlock it instead,
    /// and for a missing one it offers the download.
    void OpenTruck(int truck);
    /// Opens the list of trucks on arrival. It is queued when the player's truck is missing or has an update.
    void InitialPanelOpenCall(std::function<void()> closeCallback) override;
    bool precedesTutorials() const override { return true; }

    /// True if neither the loading screen nor a popup covers the map.
    static bool isInView();
    static constexpr double InViewTimeout = 20;  // seconds, for what waits for it on arrival

    /// Raised each time that the map is laid out, for another truck or after a change.
    Signal<> shown;

    void onWake() override;
    void onStart() override;

private:
    void show(int truck, bool isBonusLevel);
    Routine showWhenReady(int truck, bool isBonusLevel);
    Routine change(int truck);
};

}  // namespace vantorel
