/*
 * Draws a card from its item's saved level, the coin balance and three flags for being selected,
 * opening and upgrading. CheckStatus redraws the whole card from these. The two animations set
 * their flag first, so the card keeps its look from before the purchase or the unlocking, and a
 * callback clears the flag when the new state may appear. Initialize must come before anything
 * that redraws, because CheckStatus dereferences the item.
 */
#include "progression/upgrades/upgrade_item_handler.h"

#include <algorithm>
#include <utility>

#include "core/store/my_db.h"
#include "progression/progress_sounds.h"
#include "progression/upgrades/upgrade_controller.h"
#include "progression/upgrades/upgrade_purchase.h"
#include "ui/language/localization.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(UpgradeItemHandler)

static const Colour Affordable = Colour::hex(0x4A2030), TooDear = Colour::hex(0xD63A40);

void UpgradeItemHandler::onWake() {
    // The price colour and the affordable badge depend on the coins. A card that has no item yet,
    // or is hidden, is skipped.
    MyDB::rewardChanged().listen(*this, [this](RewardType type, int, const auto&) {
        if (type == RewardType::Coin && item_ && object().activeInTree()) CheckStatus();
    });
}

void UpgradeItemHandler::Initialize(const ItemMaster& item) {
    item_ = &item;
    CheckStatus();
}

void UpgradeItemHandler::CheckStatus() {
    const ItemMaster& item = *item_;
    // The purchase is already saved when its animation starts, so one level is taken off until the
    // reveal: a saved level of 3 is drawn as 2.
    const int level = upgradeLevel(item) - int(isUpgrading_);
    const bool isLocked = opensNow_ || isUpgradeLocked(item), isFull = !isUpgrading_ && isFullyUpgraded(item);
    const UpgradePrice price = isUpgrading_ ? priceOfLastUpgrade(item) : priceOfUpgrade(item);

    card->picture = isLocked ? "panel_card#locked" : isSelected_ ? "panel_card#selected" : "panel_card#normal";
    itemImage->Show(item, level, isLocked ? .35f : 1);
    itemName->text = GetLocalizedString(item._ItemName());
    lockedBox->setActive(isLocked);
    lockedText->text = GetLocalizedString("Level {0}", item._MinimumLevelRequiredForUpgrade());

    // The costs are indexed by level from 0. With four costs, last is 3, so stars 0 to 3 appear,
    // and at level 1 the first two are lit.
    const int last = int(item._UpgradeCost().size()) - 1;
    for (size_t i = 0; i < stars.size(); i++) {
        stars[i]->parent()->setActive(!isLocked && int(i) <= last);
        stars[i]->setActive(int(i) <= level);
    }
    FullUpgeradeText->setActive(isFull);
    coinObj->setActive(!isLocked && !isFull);
    coinText->text = std::to_string(price.cost);
    coinText->colour = price.needsDiamonds() ? TooDear : Affordable;
    affordable->setActive(!isLocked && !isFull && !isUpgrading_ && !price.needsDiamonds());
}

void UpgradeItemHandler::setSelected(bool selected) {
    isSelected_ = selected;
    CheckStatus();
}

void UpgradeItemHandler::UpgradeButtonClicked() { UpgradeController::instance->OpenUpgradePanel(*this); }

void UpgradeItemHandler::ShowItemAnimationEffect(std::function<void()> revealed) {
    constexpr float CoinsFly = 1.15f;
    // This comes before the flag is set, because the closing callback of an earlier animation
    // clears it.
    moving_.complete();
    isUpgrading_ = true;
    CheckStatus();
    Object& picture = itemImage->object();
    moving_ = Sequence(object())
                  .wait(CoinsFly)
                  .call([] { SoundManager::PlayGameplayAudios(ProgressSounds::ITEM_UPGRADE); })
                  .append(scaleTo(picture, {1.25f, .75f}, .14f))
                  .append(scaleTo(picture, {.85f, 1.3f}, .14f))
                  .append(scaleTo(picture, 1.35f, .12f))
                  .call([this, revealed = std::move(revealed)] {
                      reveal();
                      revealed();
                  })
                  .realTime();
}

void UpgradeItemHandler::reveal() {
    isUpgrading_ = false;
    CheckStatus();
    upgradeParticles->play();
    scaleTo(itemImage->object(), 1, .3f).ease(Ease::OutBack).realTime();
    // Level 2 picks the third star, and a level beyond the last star picks the last one.
    Object& star = *stars.at(std::min(size_t(upgradeLevel(*item_)), stars.size() - 1));
    star.scale = {2, 2};
    scaleTo(star, 1, .35f).ease(Ease::OutBack).realTime();
}

void UpgradeItemHandler::ShowItemUnlockAnimationEffect(float delay) {
    opensNow_ = true;
    CheckStatus();
    moving_ = Sequence(object())
                  .wait(delay + .2f)
                  .append(scaleTo(*lockedBox, 1.3f, .2f))
                  .append(scaleTo(*lockedBox, 0, .15f))
                  .call([this] {
                      upgradeParticles->play();
                      SoundManager::PlayGameplayAudios(SoundManager::UI_OJECT_ADD_SPARKLE);
                      opensNow_ = false;
                      CheckStatus();
                      // The box was shrunk to nothing, so its size is restored for the next time
                      // it is shown, after CheckStatus has updated its visibility.
                      lockedBox->scale = {1, 1};
                  })
                  .realTime();
}

}  // namespace vantorel
