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

/// Shows the stored end once `RunTimer` was called, and by itself when a reward made it later.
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
    std::string leadingZeroString = "00";  // so many digits at least, with showHMS and showMS

    // ---- the stored end
    float totalDay = 0, totalHour = 0, totalMinute = 0, totalSeconds = 0;  // how long SetTimer sets it
    void ArmTimer(float seconds, float minutes = 0, float hours = 0, float days = 0);
    void SetTimer();  // from now; RunTimer then shows it
    void AddInExistingTimer(float seconds, float minutes = 0, float hours = 0, float days = 0);
    void ResetTimer();  // deletes it
    bool IsTimerNull() const;
    bool IsTimerExpired() const;
    std::string GetReminingTimeInMinute() const;  // "30 min", or nothing when it is over

    // ---- the countdown
    void RunTimer();
    void StopTimer() { runTimer = false; }
    std::string GetFormatedDisplayString(Span) const;
    Action ActionToDoOnTimerRun, ActionToDoOnTimerUpdate;
    Action ActionToDoOnComplete;
    bool deleteTimerOnComplete = true;
    Signal<Date, Date> ActionToDoOnTick;           // every second: now and the end
    Signal<const std::string&> onTimerTextChange;  // every second: what is shown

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
