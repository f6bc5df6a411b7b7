// The panel that shows an item's next upgrade and the button to buy it, on the upgrade screen and the start popup.
#pragma once
#include "core/vantorel.h"
#include "engine/ui/button.h"
#include "engine/ui/text.h"
#include "leveldata/item_master.h"
#include "progression/upgrades/upgrade_views.h"

namespace vantorel {

class UpgradePanelHandler : public Component {
    COMPONENT(UpgradePanelHandler, itemName, itemImage, time, space, coins, upgradeButton, totalCoins, obj_CW, coins_CW,
              wishkers_CW, best, lockedPanelTxt)
    ACTIONS(upgradeNow)

    Ref<Text> itemName;
    Ref<UpgradePicture> itemImage;
    Ref<UpgradeValue> time, space, coins;
    Ref<Button> upgradeButton;
    Ref<Text> totalCoins;             // the price on the button
    Ref<Object> obj_CW;               // shown on the start popup when the player lacks coins
    Ref<Text> coins_CW, wishkers_CW;  // the coins that the player has, and the diamonds for the rest
    Ref<Object> best;                 // replaces the button when fully upgraded; null on the start popup
    Ref<Text> lockedPanelTxt;         // replaces the button when locked; null on the start popup

    Ref<Object> coinTarget;  // where the spent coins fly; the item's picture unless it is set

    /// While `isUpgrading`, it shows the level that the item had before its last purchase, and sells nothing.
    void SetInfo(const ItemMaster&, bool isUpgrading = false);
    /// Buys the upgrade. It asks for confirmation first if diamonds are needed.
    void upgradeNow();

    void onWake() override;

private:
    void buy();
    const ItemMaster* item_ = nullptr;
};

}  // namespace vantorel
