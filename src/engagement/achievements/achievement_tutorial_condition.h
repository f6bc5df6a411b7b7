// Lets the tutorial of the achievements start when the player has a first trophy to claim.
#pragma once
#include "core/progress/game_data_save.h"
#include "engagement/achievements/achievement_claims.h"
#include "engagement/achievements/achievement_popup_controller.h"
#include "ui/tutorial/tutorial.h"

namespace vantorel {

class AchievementTutorialCondition : public BaseTutorialCondition {
    COMPONENT_FROM(AchievementTutorialCondition, BaseTutorialCondition)

    static constexpr int FirstLevel = 5;  // the levels before it have tutorials of their own
    bool IsConditionPassed() const override {
        return highestLevelUnlocked() >= FirstLevel && AchievementPopupController::IsFirstTimeUnlocked() &&
               AchievementClaims::HasClaimAvailable();
    }
};

}  // namespace vantorel
