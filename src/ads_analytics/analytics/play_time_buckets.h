// Raises a signal when a run has lasted 1, 2, 3, 4, 5, 10, 15 and 20 minutes, for an attribution service to listen to.
#pragma once
#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "engine/scene/routine.h"
#include "engine/scene/setting.h"

namespace vantorel {

inline const Setting<bool> PlayTimeBuckets("analytics.playTimeBuckets", false,
                                           "Raises the play-time signals. It is read when the game starts.");

/// state<QuarnAppsflyerScript>()
struct QuarnAppsflyerScript {
    // A bucket is skipped when its flag is false.
    bool for1minutes = true, for2minutes = true, for3minutes = true, for4minutes = true;
    bool for5minutes = true, for10minutes = true, for15inutes = true, for20inutes = true;
    Signal<> on1minuteMethod, on2minuteMethod, on3minuteMethod, on4minuteMethod;
    Signal<> on5minuteMethod, on10minuteMethod, on15minuteMethod, on20minuteMethod;
    int currentMinutes = 0;  // the last bucket reached

    Routine UserPlayTimeBucket();  // counts real time, until the last bucket or the end of the run
};

}  // namespace vantorel
