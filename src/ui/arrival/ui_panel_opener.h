// The arrival queue: it opens the waiting popups one after another when the player arrives on the map.
#pragma once
#include <cstdint>
#include <functional>
#include <vector>

#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "engine/scene/component.h"
#include "engine/scene/routine.h"
#include "ui/arrival/arrival_panels.h"

namespace vantorel {

class PopOpenCloseAnim;

/// A service for the shortcuts on the device's home screen.
class LauncherShortcuts {
public:
    virtual ~LauncherShortcuts() = default;
    /// Runs the shortcut that started the game, or calls `without` when there is none.
    virtual void CheckForUserShortcutCommand(std::function<void()> without) { without(); }
};

/// The map has one. Its queue is empty each time the map loads.
class UiPanelOpener : public Component {
    COMPONENT(UiPanelOpener)

    static inline Ref<UiPanelOpener> Instance;

    /// May be called at any time. An entry whose popup is already queued is ignored.
    void InsertInQueue(IBasePanelOpenConditionInterface*);
    /// False while ui.popupsOnArrival entries are queued. Offers and events then leave theirs for another arrival.
    bool hasRoom() const;
    bool IsAutoOpenRunning() const { return !queue_.empty(); }  // while true, nothing else should open by itself
    void ClearAllAutoSequence();                                // call it when the player leaves for a level

    /// Raised when the events should queue their popups. They open in the order of the listeners.
    Signal<> panelOpenChecker;
    /// Raised just before a waiting popup opens by itself.
    Signal<> opening;

    void StartCheckingPanelsCondition();  // fills the queue and starts it, once the events are set up
    void ShowAutoOpenPanels();            // starts the queue; call it again after a visit to the upgrades

    /// True when the truck list is queued. The queue then doesn't wait for the loading screen, and starts no tutorial.
    bool IsLevelSCrollAdded = false;

    void onWake() override;
    void onStart() override;
    void onUpdate(float) override;

private:
    struct Entry {
        uint64_t number;
        Ref<IBasePanelOpenConditionInterface> panel;
        bool opened = false, isDailyGift = false;
    };
    Routine CheckInitialPanels();
    void AddPanelsInAutoOpen();
    void moveGiftForward();
    Routine StartAutoOpeningPanels();
    void setArriving(bool);
    bool firstPrecedesTutorials() const;
    Routine runStep(ArrivalPanels::Step, Ref<const Mortal> owner);
    void InitializePanels();
    Routine moveOnWhenClosed(const PopOpenCloseAnim&, uint64_t number);
    void CloseAllPanels(uint64_t number);

    std::vector<Entry> queue_;  // the first entry is open, or opens next
    uint64_t lastNumber_ = 0;
    bool isPanelOpenConditionChecked_ = false, opening_ = false;
    bool arriving_ = false;  // the arrival effects are playing
    Routine checking_, starting_;
};

}  // namespace vantorel
