// A card of the upgrade screen: one kitchen item, how far it is upgraded, and what comes next.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/motion/tween.h"
#include "engine/sprites/particles.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "leveldata/item_master.h"

namespace vantorel {

class UpgradeItemHandler : public Component {
    COMPONENT(UpgradeItemHandler, card, itemImage, lockedBox, lockedText, stars, coinObj, coinText, FullUpgeradeText,
              affordable, recommended, upgradeParticles)
    ACTIONS(UpgradeButtonClicked)

    Ref<Image> card, itemImage;
    Ref<Object> lockedBox;
    Ref<Text> lockedText;
    std::vector<Ref<Object>> stars;  // one for each upgrade level, from the first
    Ref<Object> coinObj;
    Ref<Text> coinText;
    Ref<Object> FullUpgeradeText;
    Ref<Object> affordable, recommended;  // marks
    Ref<Particles> upgradeParticles;

    void Initialize(const ItemMaster&);
    const ItemMaster& itemMaster() const { return *item_; }
    void UpgradeButtonClicked();
    void SetSelected(bool);
    void CheckStatus();  // balances or levels have changed

    /// They also show the new status.
    void ShowItemAnimationEffect();
    void ShowItemUnlockAnimationEffect(float delay);
    bool IsAnimating() const { return moving_.running(); }

private:
    const ItemMaster* item_ = nullptr;
    bool isSelected_ = false, opensNow_ = false;
    Tween moving_;
};

}  // namespace vantorel
