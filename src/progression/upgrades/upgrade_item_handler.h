// A card on the upgrade screen. It shows one kitchen item, its upgrade level and the price of the next upgrade.
#pragma once
#include <functional>
#include <vector>

#include "core/vantorel.h"
#include "engine/motion/tween.h"
#include "engine/sprites/particles.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "leveldata/item_master.h"
#include "progression/upgrades/upgrade_views.h"

namespace vantorel {

class UpgradeItemHandler : public Component {
    COMPONENT(UpgradeItemHandler, card, itemImage, itemName, lockedBox, lockedText, stars, coinObj, coinText,
              FullUpgeradeText, affordable, recommended, upgradeParticles)
    ACTIONS(UpgradeButtonClicked)

    Ref<Image> card;
    Ref<UpgradePicture> itemImage;
    Ref<Text> itemName;
    Ref<Object> lockedBox;
    Ref<Text> lockedText;
    std::vector<Ref<Object>> stars;  // one for each upgrade level from 1
    Ref<Object> coinObj;
    Ref<Text> coinText;
    Ref<Object> FullUpgeradeText;
    Ref<Object> affordable, recommended;  // badges
    Ref<Particles> upgradeParticles;

    void Initialize(const ItemMaster&);
    const ItemMaster& itemMaster() const { return *item_; }
    void UpgradeButtonClicked();
    void setSelected(bool);
    void CheckStatus();  // refreshes the card after balances or levels change

    /// After a purchase the card waits for the coins and bounces. Then it shows the new level and calls `revealed`.
    void ShowItemAnimationEffect(std::function<void()> revealed);
    void ShowItemUnlockAnimationEffect(float delay);
    bool isAnimating() const { return moving_.running(); }
    bool isUpgrading() const { return isUpgrading_; }  // it still shows the level from before the purchase

    void onWake() override;

private:
    void reveal();
    const ItemMaster* item_ = nullptr;
    bool isSelected_ = false, opensNow_ = false, isUpgrading_ = false;
    Tween moving_;
};

}  // namespace vantorel
