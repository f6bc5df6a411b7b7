// Decides which timed events run today. All code asks by the event's key, and the answers come from its row in the
// calendar.
#pragma once
#include <cstdint>
#include <string>

#include "core/service.h"
#include "leveldata/sheets/event_calender.h"

namespace vantorel {

/// Lets new events appear one at a time. The event queue provides this service.
class EventActivation {
public:
    virtual ~EventActivation() = default;
    virtual void AddActiveEvent(const std::string& /*event*/) {}  // queues an event that is unlocked and runs today
    /// Releases an event at once, which the player has begun on another device.
    virtual void release(const std::string& /*event*/) {}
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

    /// Returns the event's row. An event without one is unlocked at level 40 and always runs.
    static const EventCalender_GoogleSheet& getCalendar(const std::string& event);
    /// Saves the event's current dates. This version of the game never reads them, but earlier ones do.
    static void saveCalendar(const std::string& event);

    // These values are saved for one run of an event.
    static void SetIsOpenOnce(const std::string& event);  // notes that its popup has opened by itself
    static bool CheckIsOpenOnce(const std::string& event);
    static int GetRank(const std::string& event);
    static void SetRank(const std::string& event, int rank);
    static void SetRunningStatus(const std::string& event, bool isActive);
    static void DeleteEventKeys(const std::string& event, bool isDeleteClaimedrewards, bool hasDeleteRecord);
};

}  // namespace vantorel
