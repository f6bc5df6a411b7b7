// The save keys of the candy store, apart from those in CloudSaveKeys and DBKeys.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct CandyStoreKeys {
    SAVE_KEYS(CandyHoursCounter, CandyMytime, MTimeCandy, STimeCandy, CandyStartHour, CandyTotalLastSeconds,
              CandyClaimReady, NewDayCandyStore)
};

}  // namespace vantorel
