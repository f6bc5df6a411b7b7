// A thing in the kitchen that has an upgrade level.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"

namespace vantorel {

/// Its values are those of its record at the player's upgrade level.
class Item : public Component {
    COMPONENT(Item, FoodID)

    std::string FoodID;      // the record's ItemID
    int currentStatus = -1;  // the upgrade level; -1: the truck has no such item
    int Coins = 0, TotalServing = 0, CookTime = 0, BurnTime = 0;
    int MinimumLevelToUnlock = 0;

    void onWake() override;
};

/// Shows the picture of the upgrade level.
class UpgradeItemSprite : public Component {
    COMPONENT(UpgradeItemSprite, item, TotalUpgradeSptite)

    Ref<Item> item;
    std::vector<Ref<Object>> TotalUpgradeSptite;
    int UpgradeItemIndex = 0;

    void onEnable() override;
};

/// Hides what the player has not reached yet, and celebrates its first appearance when the level begins.
class UnlockerScript : public Component {
    COMPONENT(UnlockerScript, FoodID, FirstTimeUnlockParticle, StandIn)

    std::string FoodID;
    Ref<Object> FirstTimeUnlockParticle;
    Ref<Object> StandIn;  // keeps the place from looking empty until then

    void onStart() override;
};

}  // namespace vantorel
