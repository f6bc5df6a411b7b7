// The panel that shows an item's next upgrade and the button to buy it, on the upgrade screen and the start popup.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "leveldata/item_master.h"

namespace vantorel {

/// Shows a value before and after the upgrade, such as "6 s -> 4 s".
class UpgradeValue : public Component {
    COMPONENT(UpgradeValue, picture, current, arrow, next)

    Ref<Image> picture;
    Ref<Text> current;
    Ref<Object> arrow;
    Ref<Text> next;

    /// `values` has an entry for each upgrade level. The object is hidden if it is empty.
    void Show(const std::vector<int>& values, int level, const std::string& unit);
};

class UpgradePanelHandler : public Component {
    COMPONENT(UpgradePanelHandler, itemName, itemImage, time, space, coins, upgradeButton, totalCoins, obj_CW, coins_CW,
              wishkers_CW, best, lockedPanelTxt)
    ACTIONS(UpgradeNow)

    Ref<Text> itemName;
    Ref<Image> itemImage;
    Ref<UpgradeValue> time, space, coins;
    Ref<Button> upgradeButton;
    Ref<Text> totalCoins;             // the price on the button
    Ref<Object> obj_CW;               // shown on the start popup when the player lacks coins
    Ref<Text> coins_CW, wishkers_CW;  // the coins that the player has, and the diamonds for the rest
    Ref<Object> best;                 // replaces the button when fully upgraded; null on the start popup
    Ref<Text> lockedPanelTxt;         // replaces the button when locked; null on the start popup

    void SetInfo(const ItemMaster&);
    /// Buys the upgrade. It asks for confirmation first if diamonds are needed.
    void UpgradeNow();

private:
    void buy();
    const ItemMaster* item_ = nullptr;
    double nextTap_ = 0;  // keeps a double tap from also buying the next upgrade
};

/// Returns the item's picture for the player's upgrade level.
PictureName UpgradePicture(const ItemMaster&);

}  // namespace vantorel
