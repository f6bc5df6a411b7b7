/*
 * Shows the memory warning at most once in a run and raises the level pause as it opens.
 */
#include "ui/device/low_ram_panel.h"

#include "core/game_delegates.h"
#include "engine/scene/setting.h"
#include "ui/popups/get_popup.h"

namespace vantorel {

DEFINE_COMPONENT(LowRamPanel)

namespace {

const Setting<bool> ShowLowMemory("device.showLowMemory", false, "Tells the player when memory is low.");

struct LowRamHandler {
    bool IsLowMemoryCalled = false;
};

}  // namespace

void LowRamPanel::openOnce() {
    bool& wasOpened = state<LowRamHandler>().IsLowMemoryCalled;
    if (!ShowLowMemory.get() || wasOpened || !hasPopup<LowRamPanel>()) return;
    // Set only after the checks above, so a call made where the popup doesn't exist leaves the one
    // chance unused.
    wasOpened = true;
    openPopup<LowRamPanel>();
}

void LowRamPanel::onOpening() { GameDelegates::RaiseOnLevelPause(); }

}  // namespace vantorel
