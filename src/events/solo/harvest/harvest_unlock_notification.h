// Announces the dish harvest three levels before it begins for the player.
#pragma once
#include "core/vantorel.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

/// The notice. It is shown at most once, on the arrival after a won level.
class HarvestUnlockPanel : public PopOpenCloseAnim {
    COMPONENT_FROM(HarvestUnlockPanel, PopOpenCloseAnim)

    static constexpr int unlockLevel = 9;

    static bool CanShowPanel();

    void onCreated() override;
    void onOpening() override;
    void onClosed() override;
};

}  // namespace vantorel
