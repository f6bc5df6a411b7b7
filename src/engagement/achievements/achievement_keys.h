// The save keys of the achievements. The first five are also fields of the player's document.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct AchievementKeys {
    SAVE_KEYS(AchievementDataKey, ProgressDictKey, ProgressDateDictKey, TotalTrucksUpgardedKey)
    SAVE_KEYS(AchievementRounds)  // how often all achievements were claimed and have started again

    SAVE_KEY_NAMED(EventStartKey, "AchivementRushStartKey")
    SAVE_KEY_NAMED(EventCompleteKey, "AchivementCompleteKey")
    SAVE_KEYS(IsFirstTimeOpenAchievementPopup)
    SAVE_KEY_NAMED(AlreadyAchievedStringsKey, "AlreadyAchievedStringsKeyNew")
};

}  // namespace vantorel
