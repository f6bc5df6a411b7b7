// The signals of the popups that end a level. The level's record and its scene still exist when they are raised.
#pragma once
#include "core/vantorel.h"
#include "engine/base/signal.h"

namespace vantorel {

/// state<EndingSignals>()
struct EndingSignals {
    Signal<> completeOpened;
    Signal<> earningsArrived;    // the coins and diamonds of a won level have reached their counters
    Signal<> completeLeft;       // once for each popup
    Signal<> failedOpened;       // not for a level of the build-up event
    Signal<> lost;               // the same, but for every level
    Signal<> extraChanceClosed;  // whether the chance was taken or declined
};

}  // namespace vantorel
