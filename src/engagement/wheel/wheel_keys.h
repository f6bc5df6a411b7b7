// The save keys of the wheel, apart from those in CloudSaveKeys.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct WheelKeys {
    SAVE_KEYS(SpinnerCount, SpinnerLastTime, LastDate, LastHrsSpinner, LastMinSpinner, LastSecSpinner, SpinTimer,
              SpinnerPurchasedCount)
};

}  // namespace vantorel
