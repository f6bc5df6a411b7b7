// The save keys of the daily tasks.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct DailyTaskKeys {
    SAVE_KEYS(DailyTaskKeyAnyBooster, DailyTaskKeyCoin, DailyTaskKeyDish, DailyTaskKeyDiamond, DailyTaskKeyLike,
              DailyTaskKeyCandyBooster, DailyTaskKeyTwoXCoin, DailyTaskKeyComboCoins, DailyTaskKeyTips,
              DailyTaskWinThreeStarLevel, DailyTaskKeyKeysCollect, DailyTaskKeyKitchenUpgrade,
              DailyTaskKeyCustomerServe)
    SAVE_KEY_NAMED(TotalDailyTask, "TotalDailyTaskCompleted")
    SAVE_KEY_NAMED(DailyTaskExtrashift, "DailyTaskExtraShift")

    // The timer of the tasks.
    SAVE_KEYS(DailyTaskHoursCounter, NewDayForTimer, TimeOfToday, LastMTimer, LastSTimer)
};

}  // namespace vantorel
