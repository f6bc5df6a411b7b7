// Which timed features run today. Each event's calendar is written here when the main screen opens; everybody else asks
// by the event's name.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "core/service.h"
#include "core/time/server_time_check_controller.h"
#include "engine/base/date.h"

namespace vantorel {

ENUM(UnlockedType, LevelType = 0, TruckType = 1)

/// When an event runs, and for whom. Days are days of any month.
struct EventCalendar {
    UnlockedType unlockedType = UnlockedType::LevelType;
    int unlockedAt = 40;  // the player's highest level or truck

    TimerType timerType = TimerType::None;                                   // None: always
    Weekday startWeekDay = Weekday::Monday, endWeekDay = Weekday::Thursday;  // Weekly. A Sunday ends a week
    int startDate = 0, endDate = 25;                                         // Monthly
    bool isResetInCurrentInterval = false;  // Monthly: or one run lasts the whole month
    std::vector<Weekday> weekDays{};        // Specific
    std::vector<int> dates{};               // SingleDay
    struct Days {
        int first, last;
    };
    std::vector<Days> dateIntervals{};  // MoreThanOneDay

    int eventInterval = 0;   // days that it lasts
    float activateTime = 0;  // how long the next event waits after this one
    int priority = 0;        // 0: it needn't wait for others
};

/// Lets new events appear one after the other. Provided by their queue.
class EventActivation {
public:
    virtual ~EventActivation() = default;
    virtual bool IsEventActivated(const std::string& /*event*/) const { return true; }
};

class CheckEventActivateDeActivate {
public:
    /// The one test before a timed feature shows, counts or pays anything.
    static bool IsEventUnlockedAndActive(const std::string& event);
    static bool IsEventUnlocked(const std::string& event);
    static bool IsEventActive(const std::string& event);  // today is one of its days

    /// Does a stamp, in ticks, lie in the run of the event that goes on now? What is older starts anew.
    static bool CheckEvent_LastupdateTime(const std::string& event, int64_t stamp);

    // ---- the calendar. Lists of days are known once it was written in this run.
    static void SetCalendar(const std::string& event, const EventCalendar&);
    static EventCalendar GetCalendar(const std::string& event);

    // ---- what is kept for one run of an event
    static void SetIsOpenOnce(const std::string& event);  // its panel has opened by itself
    static bool CheckIsOpenOnce(const std::string& event);
    static int GetClaimedValue(const std::string& event, int whichclaim);
    static void SetClaimedValue(const std::string& event, int whichclaim, int value);  // 2: claimed
    static int GetRank(const std::string& event);
    static void SetRank(const std::string& event, int rank);
    static void SetRunningStatus(const std::string& event, bool isActive);
    static void DeleteEventKeys(const std::string& event, bool isDeleteClaimedrewards, bool hasDeleteRecord);
};

}  // namespace vantorel
