/*
 * Holds at most one promo for each button type, and throws on a second one instead of silently
 * keeping the first.
 */
#include "ui/arrival/level_panel_promos.h"

#include <stdexcept>
#include <utility>

namespace vantorel {

void LevelPanelPromos::add(LevelPanelButtonType type, LevelPanelPromo promo) {
    if (!promos_.emplace(type, std::move(promo)).second) throw std::logic_error(nameOf(type) + " already has a promo");
}

const LevelPanelPromo* LevelPanelPromos::find(LevelPanelButtonType type) const {
    const auto found = promos_.find(type);
    return found == promos_.end() ? nullptr : &found->second;
}

}  // namespace vantorel
