// Components for kitchen objects that depend on an item's upgrade level or unlock level.
#pragma once
#include <string>
#include <vector>

#include "core/input_button.h"
#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"

namespace vantorel {

/// Holds the values of an ItemMaster at the player's upgrade level.
class Item : public Component {
    COMPONENT(Item, FoodID)

    std::string FoodID;      // the ItemID of the ItemMaster
    int currentStatus = -1;  // the upgrade level, or -1 if the truck has no such item
    int Coins = 0, TotalServing = 0, CookTime = 0, BurnTime = 0;
    int MinimumLevelToUnlock = 0;

    void onWake() override;
};

/// Shows the picture that belongs to the item's upgrade level.
class UpgradeItemSprite : public Component {
    COMPONENT(UpgradeItemSprite, item, TotalUpgradeSptite, inputButtons)

    Ref<Item> item;
    std::vector<Ref<Object>> TotalUpgradeSptite;
    std::vector<Ref<InputButton>> inputButtons;  // one for each upgrade level; empty when they share the station's
    int UpgradeItemIndex = 0;

    InputButton& currentInputButton() const;

    void onEnable() override;
};

/// Returns whether the kitchen of the running level has this item.
bool isUnlocked(const std::string& ItemID);

/// Hides an item that is still locked. The first time that the item appears, it plays particles when the level starts.
class UnlockerScript : public Component {
    COMPONENT(UnlockerScript, FoodID, FirstTimeUnlockParticle, StandIn)

    std::string FoodID;
    Ref<Object> FirstTimeUnlockParticle;
    Ref<Object> StandIn;  // a decoration that is shown while the item is locked

    void onStart() override;
};

}  // namespace vantorel
