/*
 * Decides whether the unlock notice may appear, and remembers that it has. Opening it stores the
 * flag that makes CanShowPanel refuse from then on.
 */
#include "events/solo/harvest/harvest_unlock_notification.h"

#include "core/diagnostics/debug_class.h"
#include "core/session/always_alive_script.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "events/solo/harvest/harvest_keys.h"

namespace vantorel {

DEFINE_COMPONENT(HarvestUnlockPanel)

bool HarvestUnlockPanel::CanShowPanel() {
    // The level has to match exactly, so a player who is already past it never gets the notice.
    return SPrefs::GetInt(DBKeys::LastHighestLevelUnlocked) == unlockLevel &&
           AlwaysAliveScript::instance->winLastLevel && SPrefs::GetInt(HarvestKeys::HarvestUnlockPanelShowen) == 0;
}

void HarvestUnlockPanel::onCreated() {
    closed.listen(*this, [] { DebugClass::DebugNormalMessage("Harvest unlock CloseCallBackInvoke null"); });
}

void HarvestUnlockPanel::onOpening() {
    // Stored on opening rather than on closing, so a game that ends while the notice is up doesn't
    // show it again.
    SPrefs::SetInt(HarvestKeys::HarvestUnlockPanelShowen, 1);
    DebugClass::DebugNormalMessage("Harvest unlock InitialPanelOpenCall");
}

void HarvestUnlockPanel::onClosed() { DebugClass::DebugNormalMessage("Harvest unlock CloseCallBackInvoke"); }

}  // namespace vantorel
