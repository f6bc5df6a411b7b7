// A button that advertises one of the offers that the player can use now, and another one every 5 seconds. A popup has
// an empty object for it, and calls this whenever it opens:
//
//     service<PromoButton>().show(*promo, [this] { ClosePanel(); });
//
// A feature enters its offer in LevelPanelPromos (ui/arrival/level_panel_promos.h).
#pragma once
#include <functional>

#include "core/service.h"
#include "core/vantorel.h"
#include "engine/scene/object.h"

namespace vantorel {

/// The module shop provides it.
class PromoButton {
public:
    virtual ~PromoButton() = default;
    /// Shows the button in the middle of `place`, 300 x 220 pixels large, or nothing while there is no offer. `tapped`
    /// is called after the advertised popup was opened, and normally closes the host.
    virtual void show(Object& /*place*/, std::function<void()> /*tapped*/) {}
};

}  // namespace vantorel
