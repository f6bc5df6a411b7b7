/*
 * Applies the player's upgrade levels and unlock progress to kitchen objects. Item looks up its
 * level in the Kitchen state and copies the matching values from its ItemMaster, and
 * UpgradeItemSprite picks a picture by that level. It reads the level in onEnable, so Item::onWake
 * must have run before then. UnlockerScript asks isUnlocked at its start and either hides its
 * object or prepares a one-time effect.
 */
#include "levelplay/stations/item.h"

#include "core/diagnostics/debug_class.h"
#include "core/session/always_alive_script.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "leveldata/kitchen.h"
#include "levelplay/driver/level_events.h"

namespace vantorel {

DEFINE_COMPONENT(Item)
DEFINE_COMPONENT(UpgradeItemSprite)
DEFINE_COMPONENT(UnlockerScript)

void Item::onWake() {
    const Kitchen& kitchen = state<Kitchen>();
    const ItemMaster* record = kitchen.menu ? kitchen.menu->item(FoodID) : nullptr;
    if (!record) return;
    auto level = kitchen.upgradeLevels.find(FoodID);
    // Without an entry, currentStatus stays -1, which useFirst takes as "no upgrade", and the
    // other values stay as they were.
    if (level == kitchen.upgradeLevels.end()) return;
    currentStatus = level->second;
    Coins = ItemMaster::at(record->_ItemCost(), currentStatus, Coins);
    TotalServing = ItemMaster::at(record->_numberOfServing(), currentStatus, TotalServing);
    CookTime = ItemMaster::at(record->_CookTime(), currentStatus, CookTime);
    BurnTime = ItemMaster::at(record->_BurnTime(), currentStatus, BurnTime);
    MinimumLevelToUnlock = record->_MinimumLevelRequiredForUpgrade();
}

void UpgradeItemSprite::onEnable() {
    if (!item) DebugClass::DebugNormalMessage("Please Put ItemObject");
    // No index equals -1, so a missing item or one without a level turns all the pictures off.
    UpgradeItemIndex = item ? item->currentStatus : -1;
    for (int i = 0; i < int(TotalUpgradeSptite.size()); i++)
        TotalUpgradeSptite[size_t(i)]->setActive(i == UpgradeItemIndex);
}

InputButton& UpgradeItemSprite::currentInputButton() const {
    if (!inputButtons.empty()) return *inputButtons.at(size_t(UpgradeItemIndex));
    return *Ref(object().getInParents<InputButton>());
}

bool isUnlocked(const std::string& item) {
    const Kitchen& kitchen = state<Kitchen>();
    // A list of unlocked items replaces the level rules below completely.
    if (kitchen.unlocked) return kitchen.unlocked->contains(item);
    const ItemMaster* record = kitchen.menu ? kitchen.menu->item(item) : nullptr;
    if (!record) return false;
    const auto& chosen = *AlwaysAliveScript::instance;
    // If needed is 5, level 5 passes, and so does level 4 from sub-level 2 on, but not level 4 in
    // sub-level 1.
    const int needed = record->_MinimumLevelRequiredForUpgrade();
    // The item that the next level unlocks is already there in the later sub-levels of this one.
    if (chosen.ThiscurrentLevel >= needed || (chosen.ThiscurrentLevel + 1 == needed && chosen.SubLevel > 1))
        return true;
    // An earlier version of the game unlocked some items earlier. The player keeps what was bought then.
    const auto level = kitchen.upgradeLevels.find(item);
    // Owning the item is not enough: in a level below the stored highest one it stays locked.
    return level != kitchen.upgradeLevels.end() && level->second > 0 &&
           chosen.ThiscurrentLevel >= SPrefs::GetInt(DBKeys::LastHighestLevelUnlocked);
}

void UnlockerScript::onStart() {
    const bool unlocked = isUnlocked(FoodID);
    if (StandIn) StandIn->setActive(!unlocked);
    // Returns before the key is stored, so a locked item keeps its first-time effect for later.
    if (!unlocked) return object().setActive(false);

    // The object's name is part of the key, so two objects with the same FoodID but different
    // names each get their effect.
    std::string key = FoodID + object().name;
    if (SPrefs::HasKey(key)) return;
    SPrefs::SetString(key, "itemUnlocked" + FoodID);
    levelEvents().listen(*this, [this](const LevelEvent& event) {
        if (event.kind == LevelEvent::Started && FirstTimeUnlockParticle) FirstTimeUnlockParticle->setActive(true);
    });
}

}  // namespace vantorel
