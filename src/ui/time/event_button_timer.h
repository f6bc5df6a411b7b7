// A countdown on the screen for one of the stored timers: lives, unlimited lives, timed boosters.
#pragma once
#include <string>

#include "core/store/db_keys.h"
#include "core/vantorel.h"
#include "engine/base/date.h"
#include "engine/base/signal.h"
#include "engine/scene/action.h"
#include "engine/scene/routine.h"
#include "engine/ui/text.h"

namespace vantorel {

/// Counts down to the stored end time. It starts with `RunTimer`, or by itself when a reward extends the timer.
class EventButtonTimer : public Component {
    COMPONENT(EventButtonTimer, storageID, clockText, totalDay, totalHour, totalMinute, totalSeconds, dayIndicator,
              hourIndicator, minuteIndicator, secondsIndicator, SeperatorSign, showHMS, showMS, leadingZeroString,
              deleteTimerOnComplete, ActionToDoOnTimerRun, ActionToDoOnTimerUpdate, ActionToDoOnComplete)
    ACTIONS(SetTimer, RunTimer, StopTimer, ResetTimer)

    TimerKeys storageID = TimerKeys::UnlimitedPlayTimeTimer;
    Ref<Text> clockText;

    // "1d 5h", "5h 30m", "4m 59s"; or with showHMS "30:05:00", with showMS "04:59"
    std::string dayIndicator = "d", hourIndicator = "h", minuteIndicator = "m", secondsIndicator = "s";
    std::string SeperatorSign = " ";
    bool showHMS = false, showMS = false;
    std::string leadingZeroString = "00";  // pads numbers to this many digits, with showHMS and showMS

    // ---- the stored end time
    float totalDay = 0, totalHour = 0, totalMinute = 0, totalSeconds = 0;  // the duration that SetTimer uses
    void ArmTimer(float seconds, float minutes = 0, float hours = 0, float days = 0);
    void SetTimer();    // stores now plus the duration; RunTimer then shows it
    void ResetTimer();  // deletes the stored end time
    bool IsTimerNull() const;
    bool IsTimerExpired() const;
    std::string GetReminingTimeInMinute() const;  // "30 min", or empty when it has expired

    // ---- the countdown
    void RunTimer();
    void StopTimer() { runTimer = false; }
    std::string GetFormatedDisplayString(Span) const;
    Action ActionToDoOnTimerRun, ActionToDoOnTimerUpdate;
    Action ActionToDoOnComplete;
    bool deleteTimerOnComplete = true;
    Signal<Date, Date> ActionToDoOnTick;           // raised every second with now and the end time
    Signal<const std::string&> onTimerTextChange;  // raised every second with the text

    void onEnable() override;
    void onDisable() override;

private:
    Routine tick();
    void show();
    void TimerCompleted();
    std::string key() const { return nameOf(storageID); }
    bool runTimer = false;
};

}  // namespace vantorel
