/*
 * Runs one routine that sleeps until each play-time mark and raises its signal, unless the mark's
 * flag is off. The flags, the signals and currentMinutes live in the script's state, so listeners
 * and settings are shared with the running routine.
 */
#include "ads_analytics/analytics/play_time_buckets.h"

#include <vector>

#include "engine/scene/game.h"

namespace vantorel {

Routine QuarnAppsflyerScript::UserPlayTimeBucket() {
    constexpr double StartDelay = 1.5;  // seconds
    struct Bucket {
        int minutes;
        const bool* isReported;
        Signal<>* reached;
    };
    // Pointers let a flag be read when its mark is due, not when the routine starts. The marks
    // must stay in ascending order, because they are awaited one after another.
    const std::vector<Bucket> buckets = {{1, &for1minutes, &on1minuteMethod},   {2, &for2minutes, &on2minuteMethod},
                                         {3, &for3minutes, &on3minuteMethod},   {4, &for4minutes, &on4minuteMethod},
                                         {5, &for5minutes, &on5minuteMethod},   {10, &for10minutes, &on10minuteMethod},
                                         {15, &for15inutes, &on15minuteMethod}, {20, &for20inutes, &on20minuteMethod}};
    currentMinutes = 0;
    return run(lastingHost(), [this, buckets, start = gameClock().realTime + StartDelay]() -> Routine {
        for (const Bucket& bucket : buckets) {
            // Each wait is measured from the same start, so late wake-ups don't add up. The first
            // mark is due 61.5 seconds after the call, the second at 121.5.
            co_await realSeconds(start + bucket.minutes * 60 - gameClock().realTime);
            if (!*bucket.isReported) continue;
            // Set before the signal, so that a listener can read which mark was reached.
            currentMinutes = bucket.minutes;
            bucket.reached->raise();
        }
    });
}

}  // namespace vantorel
