/*
 * Picks the upgrade to advise from the current truck's menu, the saved upgrade levels and the
 * highest unlocked level. An essential item is an overdue one that belongs with a machine; a
 * recommended item is the least upgraded of the rest. A purchase sets a flag that silences the
 * essential advice until chooseAnew clears it, which a change of truck also does.
 */
#include "progression/upgrades/upgrade_advice.h"

#include <algorithm>
#include <set>
#include <tuple>

#include "core/progress/game_data_save.h"
#include "core/session/always_alive_script.h"
#include "leveldata/truck_packs.h"
#include "progression/upgrades/upgrade_purchase.h"
#include "ui/popups/open_popup_container.h"

namespace vantorel {
namespace {

constexpr int EssentialLevelUnlockedAt = 3, UnlockedDiff = 2, RecommendedUpTo = 2;

int levelOf(const ItemMaster& item) { return item._MinimumLevelRequiredForUpgrade(); }

/// Prefers machines, then plates, then ingredients, and the oldest item of each type. Only items that were unlocked
/// together with a machine count.
const ItemMaster* mostUrgent(const TruckMenu& menu) {
    const int reached = highestLevelUnlocked();
    if (reached < EssentialLevelUnlockedAt) return nullptr;
    // Collected in a pass of its own, since a plate or ingredient may stand in the menu before the
    // machine it belongs to.
    std::set<int> machineLevels;
    for (const ItemMaster& item : menu.items)
        if (item.type == UpgradeType::EQUIPMENT) machineLevels.insert(levelOf(item));

    // The type outweighs age: a machine that is due is returned even if a plate has been waiting
    // longer.
    for (UpgradeType type : {UpgradeType::EQUIPMENT, UpgradeType::PLATE, UpgradeType::ITEM}) {
        const ItemMaster* first = nullptr;
        for (const ItemMaster& item : menu.items) {
            // With a difference of 2, an item of level 4 is due from level 7 on, as 4 + 2 < 7, but
            // not yet at 6.
            const bool isDue = item.type == type && machineLevels.contains(levelOf(item)) && upgradeLevel(item) == 0 &&
                               !isFullyUpgraded(item) && levelOf(item) + UnlockedDiff < reached;
            // The strict comparison keeps the earlier item in the menu when two have the same
            // level.
            if (isDue && (!first || levelOf(item) < levelOf(*first))) first = &item;
        }
        if (first) return first;
    }
    return nullptr;
}

}  // namespace

const TruckMenu* currentMenu() {
    const int truck = AlwaysAliveScript::instance ? AlwaysAliveScript::instance->CurrentTruckIndex : 0;
    return service<TruckPacks>().IsAvailableInLocal(truck) ? TruckMenu::Load(truck) : nullptr;
}

UpgradeAdvice::UpgradeAdvice() {
    AlwaysAliveScript::TruckIndexChanged().listen(*this, [this](int) { chooseAnew(); });
    state<UpgradeBought>().listen(*this, [this](const ItemMaster&, const UpgradePrice&) { hasBought_ = true; });
}

const ItemMaster* UpgradeAdvice::essential() const {
    const TruckMenu* menu = hasBought_ ? nullptr : currentMenu();
    return menu ? mostUrgent(*menu) : nullptr;
}

const ItemMaster* UpgradeAdvice::recommended() const {
    const TruckMenu* menu = currentMenu();
    if (!menu) return nullptr;
    // After a purchase urgent is null, so the item that was essential is no longer skipped below
    // and can be recommended.
    const ItemMaster *urgent = essential(), *best = nullptr;
    // Upgrade level counts first: an item at 0 that unlocks at level 9 comes before one at 1 that
    // unlocks at level 2.
    auto order = [](const ItemMaster& item) { return std::tuple(upgradeLevel(item), levelOf(item)); };
    for (const ItemMaster& item : menu->items) {
        if (&item == urgent || isUpgradeLocked(item) || isFullyUpgraded(item)) continue;
        // Items already at upgrade level 3 or higher are left out, so the result can be null
        // although some could still be upgraded.
        if (upgradeLevel(item) <= RecommendedUpTo && (!best || order(item) < order(*best))) best = &item;
    }
    return best;
}

bool UpgradeAdvice::HasEssentialAvailable() const {
    return !service<TutorialState>().IsTutorialRunning() && essential();
}

}  // namespace vantorel
