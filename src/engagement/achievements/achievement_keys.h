// The save keys of the achievements. The first four texts are also fields of the player's document.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct AchievementKeys {
    SAVE_KEYS(AchievementDataKey, ProgressDictKey, ProgressDateDictKey, TotalTrucksUpgardedKey)

    SAVE_KEY_NAMED(EventStartKey, "AchivementRushStartKey")
    SAVE_KEY_NAMED(EventCompleteKey, "AchivementCompleteKey")
    SAVE_KEYS(IsFirstTimeOpenAchievementPopup)
    SAVE_KEY_NAMED(AlreadyAchievedStringsKey, "AlreadyAchievedStringsKeyNew")
};

}  // namespace vantorel
