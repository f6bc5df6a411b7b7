/*
 * Counts taps in a window of game time that the first tap opens. A delayed check at its end runs
 * the callback if the count is high enough.
 */
#include "levelplay/stations/multi_tap.h"

#include <utility>

#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/scene/game.h"
#include "engine/scene/routine.h"

namespace vantorel {

int MultiTap::TouchCount() {
    int stored = SPrefs::GetInt(DBKeys::MoveToDustbinMode);
    return stored > 0 ? stored : 2;
}
void MultiTap::setTouchCount(int count) { SPrefs::SetInt(DBKeys::MoveToDustbinMode, count); }

void MultiTap::count(Component& tapped, std::function<void()> throwAway) {
    const Clock& clock = gameClock();
    if (clock.stopped()) return;
    taps_++;
    // If end_ is 10.5, a tap at 10.51 with a delta of .02 still counts, since 10.49 < 10.5.
    if (clock.time - clock.delta < end_) return;  // the series is checked at the end of this frame at the latest

    taps_ = 1;
    end_ = clock.time + NextTouchTime;
    after(tapped, NextTouchTime, [this, series = ++series_, throwAway = std::move(throwAway)] {
        // forget() raises series_, so a check that was scheduled before it does nothing.
        if (series != series_) return;
        bool enough = taps_ >= TouchCount();
        forget();
        if (enough) throwAway();
    });
}

void MultiTap::forget() {
    series_++;
    taps_ = 0;
    end_ = 0;
}

}  // namespace vantorel
