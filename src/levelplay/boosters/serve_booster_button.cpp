/*
 * Redraws the button from the stock and the unlock state on enabling and on every update, so it
 * needs no signal when either changes.
 */
#include "levelplay/boosters/serve_booster_button.h"

#include "core/store/my_db.h"
#include "engine/ui/button.h"
#include "levelplay/boosters/reward_catalogue.h"

namespace vantorel {

DEFINE_COMPONENT(ServeBoosterButton)

void ServeBoosterButton::show() {
    bool isUnlocked = service<RewardCatalogue>().IsBoosterUnlocked(booster);
    unlocked->setActive(isUnlocked);
    lock->setActive(!isUnlocked);
    int left = MyDB::GetRewardData(booster);
    stock->text = std::to_string(left);
    // With an empty stock that can't be refilled by buying, the badge stays and shows 0.
    badge->setActive(left > 0 || !canBeBought);
    plus->setActive(!badge->active());
    object().need<Button>().interactable = isUnlocked && (left > 0 || canBeBought);
}

}  // namespace vantorel
