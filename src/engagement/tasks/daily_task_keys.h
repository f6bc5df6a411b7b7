// The save keys of the daily tasks.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct DailyTaskKeys {
    // The counters. One exists only while its task is among the day's three and not yet claimed. AdKeys has the one of
    // watched ads.
    SAVE_KEYS(DailyTaskKeyAnyBooster, DailyTaskKeyCoin, DailyTaskKeyDish, DailyTaskKeyDiamond, DailyTaskKeyLike,
              DailyTaskKeyCandyBooster, DailyTaskKeyTwoXCoin, DailyTaskKeyComboCoins, DailyTaskKeyTips,
              DailyTaskKeyKeysCollect, DailyTaskKeyKitchenUpgrade, DailyTaskKeyCustomerServe)
    // These follow a counter's key.
    static constexpr const char* Completed = "Completed";
    static constexpr const char* Claimed = "Claimed";

    SAVE_KEYS(DayStringForDailyTask)  // the day of the month of the tasks
    SAVE_KEYS(DailyTaskDate)          // the whole date
    SAVE_KEYS(LoadPrefab)             // followed by 0 to 2: the names of the day's tasks
    SAVE_KEY_NAMED(TotalDailyTask, "TotalDailyTaskCompleted")
    SAVE_KEYS(TaskClaimCompleted)  // the day's chest was opened
    SAVE_KEYS(RefreshMeDiamonds)   // exists while replacing a task costs diamonds and not an ad
    SAVE_KEY_NAMED(LastAutoOpenDay, "LastAutoOpenDay_DailyTask")
    SAVE_KEY_NAMED(EventStartKey, "DailyTaskStartKey")
    SAVE_KEY_NAMED(EventCompleteKey, "DailyTaskCompleteKey")
};

}  // namespace vantorel
