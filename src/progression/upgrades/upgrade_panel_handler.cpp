#include "progression/upgrades/upgrade_panel_handler.h"

#include <algorithm>

#include "progression/progress_sounds.h"
#include "progression/upgrades/upgrade_purchase.h"
#include "rewards/payout.h"
#include "ui/language/localization.h"
#include "ui/popups/shortage_popups.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(UpgradeValue)
DEFINE_COMPONENT(UpgradePanelHandler)

static const Colour TooDear = Colour::hex(0xFFB8A8);
static constexpr double TapCooldown = .8;  // taps are ignored for this long after a purchase

PictureName UpgradePicture(const ItemMaster& item) {
    const auto& pictures = item.ItemUpgradeSprite;
    if (pictures.empty()) return {};
    return pictures[std::min(size_t(UpgradeLevel(item)), pictures.size() - 1)];
}

void UpgradeValue::Show(const std::vector<int>& values, int level, const std::string& unit) {
    object().setActive(!values.empty());
    const bool hasNext = level + 1 < int(values.size());
    current->text = std::to_string(ItemMaster::at(values, level)) + unit;
    next->text = std::to_string(ItemMaster::at(values, level + 1)) + unit;
    arrow->setActive(hasNext);
    next->object().setActive(hasNext);
}

void UpgradePanelHandler::SetInfo(const ItemMaster& item) {
    if (item_ != &item) nextTap_ = 0;
    item_ = &item;
    const int level = UpgradeLevel(item);
    itemName->text = GetLocalizedString(item._ItemName());
    itemImage->picture = UpgradePicture(item);
    time->Show(item._CookTime(), level, " " + GetLocalizedString("s"));
    space->Show(item._numberOfServing(), level, "");
    coins->Show(item._ItemCost(), level, "");

    const bool isLocked = IsUpgradeLocked(item), isFull = IsFullyUpgraded(item);
    upgradeButton->object().setActive(!isLocked && !isFull);
    const UpgradePrice price = PriceOfUpgrade(item);
    totalCoins->text = std::to_string(price.cost);
    totalCoins->colour = price.needsDiamonds() ? TooDear : Colour{};
    if (obj_CW) {
        obj_CW->setActive(price.needsDiamonds());
        coins_CW->text = std::to_string(price.coins);
        wishkers_CW->text = std::to_string(price.diamonds);
    }
    if (best) best->setActive(isFull);
    if (!lockedPanelTxt) return;
    lockedPanelTxt->object().setActive(isLocked);
    lockedPanelTxt->text = GetLocalizedString("Reach Level {0} to Unlock.", item._MinimumLevelRequiredForUpgrade());
}

void UpgradePanelHandler::UpgradeNow() {
    if (!item_ || game().clock.realTime < nextTap_) return;
    const UpgradePrice price = PriceOfUpgrade(*item_);
    if (!price.needsDiamonds()) return buy();
    auto& question = *NotEnoughCoinsController::instance;
    question.InitPanelData(price.coins, price.cost, price.diamonds);
    question.UpgradeButton->click.clear();
    question.UpgradeButton->click.add(*this, [this] {
        NotEnoughCoinsController::instance->ClosePanel();
        buy();
    });
    question.OpenPanel();
}

void UpgradePanelHandler::buy() {
    const ItemMaster& item = *item_;
    const UpgradePrice price = PriceOfUpgrade(item);
    switch (BuyUpgrade(item)) {
        case UpgradeResult::NotForSale:
            return;
        case UpgradeResult::NotEnoughDiamonds:
            NotEnoughDiamondsPop::instance->OpenNotEnoughDiamondsPop();
            if (auto* startPanel = object().getInParents<PopOpenCloseAnim>()) startPanel->ClosePanel();
            return;
        case UpgradeResult::Bought:
            break;
    }
    nextTap_ = game().clock.realTime + TapCooldown;
    SoundManager::PlayGameplayAudios(ProgressSounds::ITEM_UPGRADE);
    if (price.coins) service<RewardShow>().showSpent(RewardType::Coin, itemImage->object());
    if (price.diamonds) service<RewardShow>().showSpent(RewardType::Diamond, itemImage->object());
}

}  // namespace vantorel
