/*
 * Brings an event's popup into the arrival queue and tracks whether it is open. AddEventInAutoOpen
 * listens to the opener's panelOpenChecker, and the popup is queued when that is raised and there
 * is room. The queue's callback is stored on opening, and ClosePanel calls it.
 */
#include "ui/arrival/event_base_panel_initialzer.h"

#include <utility>

#include "core/game_utilities.h"
#include "core/progress/game_data_save.h"
#include "core/progress/truck_table.h"
#include "core/service.h"
#include "core/session/always_alive_script.h"
#include "ui/arrival/ui_panel_opener.h"
#include "ui/popups/open_popup_container.h"

namespace vantorel {

DEFINE_COMPONENT(EventBasePanelInitialzer)

void EventBasePanelInitialzer::AddEventInAutoOpen() {
    if (isAdded || !UiPanelOpener::Instance) return;
    int truck = AlwaysAliveScript::instance ? AlwaysAliveScript::instance->CurrentTruckIndex : 1;
    // Returns before isAdded is set, so a later call can still register the event.
    if (highestLevelUnlocked() == service<TruckTable>().levels(truck).first) return;
    isAdded = true;
    UiPanelOpener::Instance->panelOpenChecker.listen(*this, [this] {
        if (UiPanelOpener::Instance->hasRoom()) UiPanelOpener::Instance->InsertInQueue(this);
    });
}

void EventBasePanelInitialzer::OpenPanel() {
    // A repeated call changes nothing, which keeps OffCanvasPanel and OnCanvasPanel paired.
    if (std::exchange(isPanelOpen, true)) return;
    if (auto* popups = OpenPopupContainer::instance.get()) popups->OffCanvasPanel();
    eventTime = GameUtilities::Now();
}

void EventBasePanelInitialzer::ClosePanel() {
    if (!std::exchange(isPanelOpen, false)) return;
    if (auto* popups = OpenPopupContainer::instance.get()) popups->OnCanvasPanel(false);
    auto closed = std::exchange(panelCloseCall, nullptr);
    if (!closed) return;  // the player opened it, not the queue
    // Lets the event register anew. The callback comes last, when this popup's state is already
    // settled.
    isAdded = false;
    if (UiPanelOpener::Instance) UiPanelOpener::Instance->panelOpenChecker.leave(*this);
    closed();
}

}  // namespace vantorel
