// Explains the dish harvest when the player taps its button for the first time.
#pragma once
#include "core/vantorel.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

/// The harvest opens when this popup closes.
class DishHarvestFirstTimeHint : public PopOpenCloseAnim {
    COMPONENT_FROM(DishHarvestFirstTimeHint, PopOpenCloseAnim)

    void onOpening() override;
    void onClosed() override;
};

}  // namespace vantorel
