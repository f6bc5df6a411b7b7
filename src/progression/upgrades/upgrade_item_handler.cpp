#include "progression/upgrades/upgrade_item_handler.h"

#include "core/store/my_db.h"
#include "progression/upgrades/upgrade_advice.h"
#include "progression/upgrades/upgrade_controller.h"
#include "progression/upgrades/upgrade_panel_handler.h"
#include "progression/upgrades/upgrade_purchase.h"
#include "ui/language/localization.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(UpgradeItemHandler)

static const Colour Affordable = Colour::hex(0x4A2030), TooDear = Colour::hex(0xD63A40);

void UpgradeItemHandler::Initialize(const ItemMaster& item) {
    item_ = &item;
    CheckStatus();
}

void UpgradeItemHandler::CheckStatus() {
    const ItemMaster& item = *item_;
    const int level = UpgradeLevel(item);
    const bool isLocked = opensNow_ || IsUpgradeLocked(item), isFull = IsFullyUpgraded(item);
    const UpgradePrice price = PriceOfUpgrade(item);

    card->picture = isLocked ? "panel_card#locked" : isSelected_ ? "panel_card#selected" : "panel_card#normal";
    itemImage->picture = UpgradePicture(item);
    itemImage->colour.a = isLocked ? .35f : 1;
    lockedBox->setActive(isLocked);
    lockedText->text = GetLocalizedString("Level {0}", item._MinimumLevelRequiredForUpgrade());

    const int last = int(item._UpgradeCost().size()) - 1;
    for (size_t i = 0; i < stars.size(); i++) {
        stars[i]->parent()->setActive(!isLocked && int(i) <= last);
        stars[i]->setActive(int(i) <= level);
    }
    FullUpgeradeText->setActive(isFull);
    coinObj->setActive(!isLocked && !isFull);
    coinText->text = std::to_string(price.cost);
    coinText->colour = price.needsDiamonds() ? TooDear : Affordable;
    affordable->setActive(!isLocked && !isFull && !price.needsDiamonds());
    recommended->setActive(!isLocked && &item == state<UpgradeAdvice>().offered());
}

void UpgradeItemHandler::SetSelected(bool selected) {
    isSelected_ = selected;
    CheckStatus();
}

void UpgradeItemHandler::UpgradeButtonClicked() { UpgradeController::instance->OpenUpgradePanel(*this); }

void UpgradeItemHandler::ShowItemAnimationEffect() {
    moving_.complete();
    upgradeParticles->play();
    Object& star = *stars.at(std::min(size_t(UpgradeLevel(*item_)), stars.size() - 1));
    CheckStatus();
    star.scale = {};
    moving_ = Sequence(object())
                  .append(scaleTo(itemImage->object(), 1.25f, .15f))
                  .append(scaleTo(itemImage->object(), 1, .25f).ease(Ease::OutBack))
                  .append(scaleTo(star, 1.5f, .15f))
                  .append(scaleTo(star, 1, .15f))
                  .realTime();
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
                      lockedBox->scale = {1, 1};
                  })
                  .realTime();
}

}  // namespace vantorel
