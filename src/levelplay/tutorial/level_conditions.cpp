/*
 * Decides whether a tutorial may start, from the booster stock, the chosen level and the running
 * level's rules. The conditions only read this shared state and change none of it. Those that ask
 * the GameController also give an answer when there is none.
 */
#include "levelplay/tutorial/level_conditions.h"

#include "core/service.h"
#include "core/session/always_alive_script.h"
#include "core/store/sprefs.h"
#include "levelplay/boosters/reward_catalogue.h"
#include "levelplay/driver/game_controller.h"

namespace vantorel {

DEFINE_COMPONENT(BoosterHintStartCondition)
DEFINE_COMPONENT(BoosterUnlockedCondition)
DEFINE_COMPONENT(FoodBurnTutorialCondition)
DEFINE_COMPONENT(GameplayLevelCondition)
DEFINE_COMPONENT(TruckTutorialCondition)

bool BoosterHintStartCondition::IsConditionPassed() const {
    // Without a key there is no stock to look up, so the condition fails in both modes, even the
    // one that wants an empty stock.
    if (boosterStorageKey.empty()) return false;
    const int stock = SPrefs::GetInt(boosterStorageKey);
    return isGreaterThanZero ? stock > 0 : stock == 0;
}

bool BoosterUnlockedCondition::IsConditionPassed() const {
    const int level = AlwaysAliveScript::instance->ThiscurrentLevel;
    const int unlockedAt = service<RewardCatalogue>().GetBoosterUnlockedAt(booster);
    const bool needsLikes = GameController::instance && GameController::instance->targetKind == LevelTarget::LIKES;
    // For a booster unlocked at level 5, level 4 fails and level 5 passes whatever its target is.
    // Level 6 passes only if it doesn't ask for likes.
    return level == unlockedAt || (level > unlockedAt && !needsLikes);
}

bool FoodBurnTutorialCondition::IsConditionPassed() const {
    return !GameController::instance || GameController::instance->specialConstraint != SpecialConstraint::NO_DUSTBIN;
}

bool GameplayLevelCondition::IsConditionPassed() const {
    const AlwaysAliveScript& chosen = *AlwaysAliveScript::instance;
    return chosen.ThiscurrentLevel == currentLevel && chosen.SubLevel == subLevel;
}

bool TruckTutorialCondition::IsConditionPassed() const { return AlwaysAliveScript::instance->SubLevel == sublevel; }

}  // namespace vantorel
