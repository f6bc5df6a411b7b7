// Decides which timed events run today. Each event sets its calendar when the main screen opens; all other code asks
// by the event's name.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "core/service.h"
#include "core/time/server_time_check_controller.h"
#include "engine/base/date.h"
#include "leveldata/sheets/event_calender.h"

namespace vantorel {

/// Says when an event runs and for which players. Dates are days of the month.
struct EventCalendar {
    UnlockedType unlockedType = UnlockedType::LevelType;
    int unlockedAt = 40;  // the player's highest level or truck

    TimerType timerType = TimerType::None;                                   // None: it always runs
    Weekday startWeekDay = Weekday::Monday, endWeekDay = Weekday::Thursday;  // Weekly; Sunday is the last day
    int startDate = 0, endDate = 25;                                         // Monthly
    bool isResetInCurrentInterval = false;     // Monthly; false: progress counts for the whole month
    std::vector<Weekday> weekDays{};           // Specific
    std::vector<int> dates{};                  // SingleDay
    std::vector<DayInterval> dateIntervals{};  // MoreThanOneDay

    int eventInterval = 0;   // its length in days
    float activateTime = 0;  // how long the next event waits after this one
    int priority = 0;        // with 0 it doesn't wait for other events
};

/// Lets new events appear one at a time. The event queue provides this service.
class EventActivation {
public:
    virtual ~EventActivation() = default;
    virtual bool IsEventActivated(const std::string& /*event*/) const { return true; }
};

class CheckEventActivateDeActivate {
public:
    /// Call this before an event shows, counts or pays anything.
    static bool IsEventUnlockedAndActive(const std::string& event);
    static bool IsEventUnlocked(const std::string& event);
    static bool IsEventActive(const std::string& event);  // true when it runs today

    /// Returns whether a timestamp, in ticks, lies in the event's current run. Older progress must be reset.
    static bool CheckEvent_LastupdateTime(const std::string& event, int64_t stamp);

    // The lists of days are not saved: GetCalendar returns them only after SetCalendar was called in this process.
    static void SetCalendar(const std::string& event, const EventCalendar&);
    static EventCalendar GetCalendar(const std::string& event);

    // These values are saved for one run of an event.
    static void SetIsOpenOnce(const std::string& event);  // notes that its popup has opened by itself
    static bool CheckIsOpenOnce(const std::string& event);
    static int GetClaimedValue(const std::string& event, int whichclaim);
    static void SetClaimedValue(const std::string& event, int whichclaim, int value);  // the value 2 means claimed
    static int GetRank(const std::string& event);
    static void SetRank(const std::string& event, int rank);
    static void SetRunningStatus(const std::string& event, bool isActive);
    static void DeleteEventKeys(const std::string& event, bool isDeleteClaimedrewards, bool hasDeleteRecord);
};

}  // namespace vantorel
