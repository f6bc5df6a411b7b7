/*
 * Shows an item's next upgrade and sells it. SetInfo remembers the item and fills the panel,
 * upgradeNow asks a question if diamonds must cover missing coins, and buy makes the purchase and
 * sends the spent coins and diamonds flying. The panel is not redrawn by buy itself; that is left
 * to listeners.
 */
#include "progression/upgrades/upgrade_panel_handler.h"

#include "core/store/my_db.h"
#include "progression/upgrades/upgrade_purchase.h"
#include "rewards/payout.h"
#include "ui/language/localization.h"
#include "ui/popups/shortage_popups.h"

namespace vantorel {

DEFINE_COMPONENT(UpgradePanelHandler)

static const Colour TooDearTint = Colour::hex(0xFFB8A8);

/// The player may buy coins in the shop meanwhile, and then needs no diamonds.
void UpgradePanelHandler::onWake() {
    // While an upgrade is being shown the button is disabled, and a refresh is skipped, since it
    // would reveal the new level too early.
    MyDB::rewardChanged().listen(*this, [this](RewardType type, int, const auto&) {
        if (type == RewardType::Coin && item_ && object().activeInTree() && upgradeButton->interactable)
            SetInfo(*item_);
    });
}

void UpgradePanelHandler::SetInfo(const ItemMaster& item, bool isUpgrading) {
    item_ = &item;
    const int level = upgradeLevel(item) - int(isUpgrading);
    itemName->text = GetLocalizedString(item._ItemName());
    itemImage->Show(item, level);
    time->Show(item._CookTime(), level, GetLocalizedString("{0} s"));
    space->Show(item._numberOfServing(), level);
    coins->Show(item._ItemCost(), level);

    const bool isLocked = isUpgradeLocked(item), isFull = !isUpgrading && isFullyUpgraded(item);
    upgradeButton->object().setActive(!isLocked && !isFull);
    upgradeButton->interactable = !isUpgrading;
    const UpgradePrice price = isUpgrading ? priceOfLastUpgrade(item) : priceOfUpgrade(item);
    totalCoins->text = std::to_string(price.cost);
    totalCoins->colour = price.needsDiamonds() ? TooDearTint : Colour{};
    // With a cost of 500 and 420 coins, this shows 420 coins and 4 diamonds.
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

void UpgradePanelHandler::upgradeNow() {
    if (!item_ || !upgradeButton->interactable) return;
    const UpgradePrice price = priceOfUpgrade(*item_);
    if (!price.needsDiamonds()) return buy();
    auto& question = *NotEnoughCoinsController::instance;
    question.InitPanelData(price.coins, price.cost, price.diamonds);
    // The question is a shared instance. Without clearing, handlers from earlier questions would
    // run as well, and one click could buy several times.
    question.UpgradeButton->click.clear();
    question.UpgradeButton->click.add(*this, [this] {
        NotEnoughCoinsController::instance->ClosePanel();
        buy();
    });
    question.OpenPanel();
}

void UpgradePanelHandler::buy() {
    const ItemMaster& item = *item_;
    // The price is read again because balances may have changed while the question was open, and
    // before buying, because afterwards priceOfUpgrade refers to the next level.
    const UpgradePrice price = priceOfUpgrade(item);
    switch (buyUpgrade(item)) {
        case UpgradeResult::NotForSale:
            return;
        case UpgradeResult::NotEnoughDiamonds:
            NotEnoughDiamondsPop::instance->OpenNotEnoughDiamondsPop();
            // This closes the popup that contains the panel, and does nothing where there is no
            // such parent.
            if (auto* startPanel = object().getInParents<PopOpenCloseAnim>()) startPanel->ClosePanel();
            return;
        case UpgradeResult::Bought:
            break;
    }
    Object& target = coinTarget ? *coinTarget : itemImage->object();
    if (price.coins) service<RewardShow>().showSpent(RewardType::Coin, target);
    if (price.diamonds) service<RewardShow>().showSpent(RewardType::Diamond, target);
}

}  // namespace vantorel
