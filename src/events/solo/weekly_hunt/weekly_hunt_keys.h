// The save keys of the weekly hunt.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct WeeklyHuntKeys {
    SAVE_KEYS(IsCurrentlyRunningWeeklyHunt, WeaklyHuntCurrentProgress, ActiveHuntID, DayTimerKeyForHunt,
              WeeklyFirstTimeOpenKey, WeeklyHuntStartKey, WeeklyHuntCompleteKey, WeeklyHuntPreviousRewardKey)
    SAVE_KEY_NAMED(WeaklyHuntGiftCollectedInfosKey, "HuntKeyGiftCollectedInfos")
    SAVE_KEYS(WeeklyHuntDate)  // the whole date, because DayTimerKeyForHunt has only the day of the month
};

}  // namespace vantorel
