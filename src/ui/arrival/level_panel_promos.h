// The offers that the promo button (core/services/promo_button.h) may advertise. A feature enters its own in its
// module's start function:
//
//     state<LevelPanelPromos>().add(LevelPanelButtonType::VIP,
//                                   {.isAvailable = vipIsOffered, .open = [] { openPopup<VipPopup>(); }});
//
// The button's pictures and names are in assets/data/shop/promos.xml.
#pragma once
#include <functional>
#include <map>

#include "core/vantorel.h"
#include "engine/data/describe.h"
#include "engine/scene/game.h"

namespace vantorel {

ENUM(LevelPanelButtonType, NONE = 0, STARTER_PACK = 1, COOK_PASS = 2, DISH_HARVEST = 3, VARU_FORTUNE = 4,
     ENDLESS_TREASURE = 5, VIP = 6, SPINNER = 7)

struct LevelPanelPromo {
    std::function<bool()> isAvailable;
    std::function<void()> open;  // opens the advertised popup
};

/// state<LevelPanelPromos>()
class LevelPanelPromos {
public:
    /// Throws std::logic_error when the type already has a promo.
    void add(LevelPanelButtonType, LevelPanelPromo);
    const LevelPanelPromo* find(LevelPanelButtonType) const;

private:
    std::map<LevelPanelButtonType, LevelPanelPromo> promos_;
};

}  // namespace vantorel
