// Asks the player to close other programs when memory runs out.
#pragma once
#include "core/vantorel.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class LowRamPanel : public PopOpenCloseAnim {
    COMPONENT_FROM(LowRamPanel, PopOpenCloseAnim)

    /// Opens at most once in a run, on the map. Does nothing unless the setting device.showLowMemory is on.
    static void openOnce();

protected:
    void onOpening() override;
};

}  // namespace vantorel
