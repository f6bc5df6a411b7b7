/*
 * Holds one tab per page and locks it by the player's highest level.
 */
#include "ui/widgets/main_tabs.h"

#include <stdexcept>
#include <utility>

#include "core/store/db_keys.h"
#include "core/store/sprefs.h"

namespace vantorel {

bool MainTab::isLocked() const {
    // A level of 0 never locks; 10 locks at 9 and opens at 10.
    return unlockLevel > 0 && SPrefs::GetInt(DBKeys::LastHighestLevelUnlocked) < unlockLevel;
}

void MainTabs::add(MapPage page, MainTab tab) {
    // Map is in tabs_ from the start, so adding it throws too.
    if (!tabs_.emplace(page, std::move(tab)).second)
        throw std::logic_error("the tab " + nameOf(page) + " is registered twice");
}

}  // namespace vantorel
