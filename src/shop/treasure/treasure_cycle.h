// When the endless treasure runs: for some days, then a pause, and then a new round with fresh chains.
#pragma once
#include "core/vantorel.h"
#include "engine/base/date.h"
#include "engine/data/describe.h"

namespace vantorel {

class StaticEndlessTreasureEventTimer {
public:
    INNER_ENUM(State, None = 0, Running = 1, Finished = 2)
    static constexpr int eventHoldInMinutes = 0;  // the length of the pause
    static constexpr int LongestRound = 30;       // days

    static State GetCurrentState();  // None also for a round whose end date has come
    static void SetCurrentState(State);
    static void StartTimer(double minutes);
    static Span timeLeft();  // of the round or of the pause
    static bool IsCurrentRecord();

    static bool IsEventFreshUnlocked();  // the player hasn't opened this round's treasure yet
    static void EventOpenOnce();

    /// Begins a new round of this many days.
    static void startRound(int days);
};

}  // namespace vantorel
