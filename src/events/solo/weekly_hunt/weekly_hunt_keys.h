// The save keys of the weekly hunt.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct WeeklyHuntKeys {
    SAVE_KEYS(IsCurrentlyRunningWeeklyHunt, WeaklyHuntCurrentProgress, ActiveHuntID, DayTimerKeyForHunt,
              WeeklyFirstTimeOpenKey)
    SAVE_KEY_NAMED(WeaklyHuntGiftCollectedInfosKey, "HuntKeyGiftCollectedInfos")
};

}  // namespace vantorel
