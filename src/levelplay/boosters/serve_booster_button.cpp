#include "levelplay/boosters/serve_booster_button.h"

#include "core/store/my_db.h"
#include "engine/ui/button.h"
#include "levelplay/boosters/reward_catalogue.h"

namespace vantorel {

void ServeBoosterButton::show() {
    bool isUnlocked = service<RewardCatalogue>().IsBoosterUnlocked(booster);
    unlocked->setActive(isUnlocked);
    lock->setActive(!isUnlocked);
    object().need<Button>().interactable = isUnlocked;
    int left = MyDB::GetRewardData(booster);
    stock->text = left < 1 && canBeBought ? "+" : std::to_string(left);
}

}  // namespace vantorel
