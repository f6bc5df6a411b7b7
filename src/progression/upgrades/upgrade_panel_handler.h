// One kitchen item with its next upgrade and the button that buys it: on the upgrade screen, and on the start panel.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "leveldata/item_master.h"

namespace vantorel {

/// "6 s -> 4 s"
class UpgradeValue : public Component {
    COMPONENT(UpgradeValue, picture, current, arrow, next)

    Ref<Image> picture;
    Ref<Text> current;
    Ref<Object> arrow;
    Ref<Text> next;

    /// `values` has an entry for each upgrade level. Hidden without any.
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
    Ref<Text> totalCoins;             // on the button
    Ref<Object> obj_CW;               // when coins are missing: how many are there, and the diamonds for the rest.
    Ref<Text> coins_CW, wishkers_CW;  // The upgrade screen leaves that to the question before the purchase.
    Ref<Object> best;                 // instead of the button: nothing is left to upgrade,
    Ref<Text> lockedPanelTxt;         // or not yet. The start panel offers no such item and has neither.

    void SetInfo(const ItemMaster&);
    /// Asks first when diamonds have to help out.
    void UpgradeNow();

private:
    void buy();
    const ItemMaster* item_ = nullptr;
    double nextTap_ = 0;  // a second tap of the same finger must not buy the next, dearer upgrade
};

/// An item's picture at its upgrade level.
PictureName UpgradePicture(const ItemMaster&);

}  // namespace vantorel
