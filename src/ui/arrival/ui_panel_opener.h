// Opens one after another the panels that wait for the player's arrival at the main screen.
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

/// Provided by the shortcuts on the device's home screen.
class LauncherShortcuts {
public:
    virtual ~LauncherShortcuts() = default;
    /// Does what the player has chosen there, or else calls `without`.
    virtual void CheckForUserShortcutCommand(std::function<void()> without) { without(); }
};

/// Each main screen has one, and begins with an empty queue.
class UiPanelOpener : public Component {
    COMPONENT(UiPanelOpener)

    static inline Ref<UiPanelOpener> Instance;

    /// At any time; it opens in its turn. One that is queued already keeps its place.
    void InsertInQueue(IBasePanelOpenConditionInterface*);
    bool IsAutoOpenRunning() const { return !queue_.empty(); }  // then nothing else opens by itself
    void ClearAllAutoSequence();                                // the player leaves for a level

    /// Events raise their panels with it, in the order in which they listen.
    Signal<> panelOpenChecker;

    void StartCheckingPanelsCondition();  // the events are set up: asks everybody and begins
    void ShowAutoOpenPanels();            // begins, also after a detour to the upgrades

    /// The map of trucks has queued itself: it needs no loading screen to close, and goes before tutorials.
    bool IsLevelSCrollAdded = false;

    void onWake() override;
    void onStart() override;
    void onUpdate(float) override;

private:
    struct Entry {
        uint64_t number;
        Ref<IBasePanelOpenConditionInterface> panel;
        bool opened = false;
    };
    Routine CheckInitialPanels();
    void AddPanelsInAutoOpen();
    Routine StartAutoOpeningPanels();
    Routine show(ArrivalPanels::Step, Ref<const Mortal> owner);
    void InitializePanels();
    Routine moveOnWhenClosed(const PopOpenCloseAnim&, uint64_t number);
    void CloseAllPanels(uint64_t number);

    std::vector<Entry> queue_;  // the first is open now, or next
    uint64_t lastNumber_ = 0;
    bool isPanelOpenConditionChecked_ = false, opening_ = false;
    Routine checking_, starting_;
};

}  // namespace vantorel
