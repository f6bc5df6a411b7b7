// Which upgrade of the present truck's kitchen the game advises.
#pragma once
#include "core/vantorel.h"
#include "engine/base/ref.h"
#include "leveldata/truck_menu.h"

namespace vantorel {

/// state<UpgradeAdvice>()
class UpgradeAdvice : public Mortal {
public:
    UpgradeAdvice();

    /// Still as it came, though the player has left the level that brought it well behind. After any purchase there is
    /// none until ChooseAnew.
    const ItemMaster* essential() const;
    /// The least upgraded of the others.
    const ItemMaster* recommended() const;
    const ItemMaster* offered() const { return essential() ? essential() : recommended(); }

    /// The start panel leads to the upgrades first.
    bool HasEssentialAvailable() const;

    void ChooseAnew() { isServed_ = false; }  // the player comes back from a level, or to another truck

private:
    bool isServed_ = false;
};

/// Of the truck that the player has chosen. Null while its kitchen isn't on the device.
const TruckMenu* PresentMenu();

}  // namespace vantorel
