// Chooses which upgrade of the current truck's kitchen to recommend.
#pragma once
#include "core/vantorel.h"
#include "engine/base/ref.h"
#include "leveldata/truck_menu.h"

namespace vantorel {

/// Use state<UpgradeAdvice>().
class UpgradeAdvice : public Mortal {
public:
    UpgradeAdvice();

    /// Returns an item that was unlocked more than two levels ago and never upgraded, or null. After any purchase it
    /// returns null until chooseAnew is called.
    const ItemMaster* essential() const;
    /// Returns the least upgraded of the other items, or null.
    const ItemMaster* recommended() const;
    const ItemMaster* offered() const { return essential() ? essential() : recommended(); }

    /// True if the start popup should lead to the upgrade screen first.
    bool HasEssentialAvailable() const;

    void chooseAnew() { hasBought_ = false; }  // call it when the player returns from a level or changes trucks

private:
    bool hasBought_ = false;
};

/// Returns the menu of the selected truck, or null if its kitchen isn't on this device.
const TruckMenu* currentMenu();

}  // namespace vantorel
