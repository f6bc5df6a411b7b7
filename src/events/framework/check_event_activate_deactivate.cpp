#include "events/framework/check_event_activate_deactivate.h"

#include <algorithm>
#include <array>
#include <map>

#include "core/game_utilities.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "core/time/time_rules.h"

namespace vantorel {
namespace {

constexpr std::array WeekDays{"Sunday", "Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Saturday"};
constexpr int ClaimSlots = 5, ClaimStates = 3;

/// The lists of days are not saved, because each event sets them again when the main screen opens.
struct DayLists : std::map<std::string, EventCalendar> {};

Weekday weekDay(const std::string& key, Weekday otherwise) {
    if (!SPrefs::HasKey(key)) return otherwise;
    const auto found = std::ranges::find(WeekDays, SPrefs::GetString(key));
    return found == WeekDays.end() ? Weekday::Monday : Weekday(found - WeekDays.begin());
}

void setWindow(const std::string& event, bool byWeekDays, const EventCalendar& calendar) {
    const std::string first = event + "_StartDate", last = event + "_EndDate";
    const std::string firstWeekDay = event + "_StartWeekDay", lastWeekDay = event + "_EndWeekDay";
    if (byWeekDays) {
        SPrefs::SetString(firstWeekDay, WeekDays[size_t(calendar.startWeekDay)]);
        SPrefs::SetString(lastWeekDay, WeekDays[size_t(calendar.endWeekDay)]);
        SPrefs::DeleteKey(first);
        SPrefs::DeleteKey(last);
    } else {
        SPrefs::SetInt(first, calendar.startDate);
        SPrefs::SetInt(last, calendar.endDate);
        SPrefs::DeleteKey(firstWeekDay);
        SPrefs::DeleteKey(lastWeekDay);
    }
}

TimerType kindOf(const std::string& event) {
    const std::string stored = SPrefs::GetString(event + "_EndDay");
    for (TimerType kind :
         {TimerType::Weekly, TimerType::Monthly, TimerType::Specific, TimerType::SingleDay, TimerType::MoreThanOneDay})
        if (stored == nameOf(kind)) return kind;
    return TimerType::None;
}

/// Returns whether both dates lie in the same interval of the same month.
bool areInOneInterval(Date stamp, Date now, const EventCalendar& calendar) {
    return isCurrentMonth(stamp.ticks, now) &&
           std::ranges::any_of(calendar.dateIntervals, [&](const DayInterval& days) {
               const auto has = [&](Date date) { return days.first <= date.day() && date.day() <= days.last; };
               return has(stamp) && has(now);
           });
}

std::string claimKey(const std::string& event, int slot) { return event + "_IsClaimed" + std::to_string(slot); }
std::string claimDateKey(const std::string& event, int slot, int value) {
    return claimKey(event, slot) + "_LastClaimedDate" + std::to_string(value);
}
std::string openOnceKey(const std::string& event) { return event + "_IsOpenOnce"; }

int64_t storedTicks(const std::string& key) { return numberIn<int64_t>(SPrefs::GetString(key)).value_or(0); }

}  // namespace

// ---- whether an event runs

bool CheckEventActivateDeActivate::IsEventUnlockedAndActive(const std::string& event) {
    if (!IsEventUnlocked(event) || !IsEventActive(event)) return false;
    return GetCalendar(event).priority == 0 || service<EventActivation>().IsEventActivated(event);
}

bool CheckEventActivateDeActivate::IsEventUnlocked(const std::string& event) {
    const EventCalendar calendar = GetCalendar(event);
    const bool byTruck = calendar.unlockedType == UnlockedType::TruckType;
    return SPrefs::GetInt(byTruck ? DBKeys::LastTruckUnlocked : DBKeys::LastHighestLevelUnlocked) >=
           calendar.unlockedAt;
}

bool CheckEventActivateDeActivate::IsEventActive(const std::string& event) {
    const EventCalendar calendar = GetCalendar(event);
    const Date now = GameUtilities::Now();
    switch (calendar.timerType) {
        case TimerType::Weekly:
            return isInWeek(now.weekday(), calendar.startWeekDay, calendar.endWeekDay);
        case TimerType::Monthly:
            return calendar.startDate <= now.day() && now.day() <= calendar.endDate;
        case TimerType::Specific:
            return std::ranges::count(calendar.weekDays, now.weekday()) > 0;
        case TimerType::SingleDay:
            return std::ranges::count(calendar.dates, now.day()) > 0;
        case TimerType::MoreThanOneDay:
            return areInOneInterval(now, now, calendar);
        case TimerType::None:
            break;
    }
    return true;
}

bool CheckEventActivateDeActivate::CheckEvent_LastupdateTime(const std::string& event, int64_t stamp) {
    const EventCalendar calendar = GetCalendar(event);
    const Date now = GameUtilities::Now(), date{stamp};
    switch (calendar.timerType) {
        case TimerType::Weekly:
            return isCurrentWeek(stamp, now);
        case TimerType::Monthly:
            return isCurrentMonth(stamp, now) && (!calendar.isResetInCurrentInterval ||
                                                  (calendar.startDate <= date.day() && date.day() <= calendar.endDate));
        case TimerType::Specific:
        case TimerType::SingleDay:
            return isCurrentDay(stamp, now);
        case TimerType::MoreThanOneDay:
            return stamp != 0 && areInOneInterval(date, now, calendar);
        case TimerType::None:
            break;
    }
    return false;
}

// ---- the calendar

void CheckEventActivateDeActivate::SetCalendar(const std::string& event, const EventCalendar& calendar) {
    SPrefs::SetString(event + "_UnlockedType", nameOf(calendar.unlockedType));
    SPrefs::SetInt(event + "_UnlockedAt", calendar.unlockedAt);
    SPrefs::SetString(event + "_EndDay", nameOf(calendar.timerType));
    if (calendar.timerType == TimerType::Weekly || calendar.timerType == TimerType::Monthly) {
        setWindow(event, calendar.timerType == TimerType::Weekly, calendar);
        SPrefs::SetInt(event + "_EventInterval", calendar.eventInterval);
    }
    SPrefs::SetBool(event + "_IsResetInCurrentInterval", calendar.isResetInCurrentInterval);
    SPrefs::SetFloat("ActivateTime_" + event, calendar.activateTime);
    SPrefs::SetInt("Priority_" + event, calendar.priority);
    state<DayLists>()[event] = calendar;
}

EventCalendar CheckEventActivateDeActivate::GetCalendar(const std::string& event) {
    EventCalendar calendar;
    if (const auto known = state<DayLists>().find(event); known != state<DayLists>().end()) calendar = known->second;
    const bool byLevel =
        SPrefs::GetString(event + "_UnlockedType", nameOf(UnlockedType::LevelType)) == nameOf(UnlockedType::LevelType);
    const EventCalendar usual;
    calendar.unlockedType = byLevel ? UnlockedType::LevelType : UnlockedType::TruckType;
    calendar.unlockedAt = SPrefs::GetInt(event + "_UnlockedAt", usual.unlockedAt);
    calendar.timerType = kindOf(event);
    calendar.startWeekDay = weekDay(event + "_StartWeekDay", usual.startWeekDay);
    calendar.endWeekDay = weekDay(event + "_EndWeekDay", usual.endWeekDay);
    calendar.startDate = SPrefs::GetInt(event + "_StartDate", usual.startDate);
    calendar.endDate = SPrefs::GetInt(event + "_EndDate", usual.endDate);
    calendar.isResetInCurrentInterval = SPrefs::GetBool(event + "_IsResetInCurrentInterval");
    calendar.eventInterval = SPrefs::GetInt(event + "_EventInterval");
    calendar.activateTime = SPrefs::GetFloat("ActivateTime_" + event);
    calendar.priority = SPrefs::GetInt("Priority_" + event);
    return calendar;
}

// ---- one run of an event

void CheckEventActivateDeActivate::SetIsOpenOnce(const std::string& event) {
    SPrefs::SetBool(openOnceKey(event), true);
    SPrefs::SetString(openOnceKey(event) + "_StartDate", std::to_string(GameUtilities::Now().ticks));
}

bool CheckEventActivateDeActivate::CheckIsOpenOnce(const std::string& event) {
    if (!CheckEvent_LastupdateTime(event, storedTicks(openOnceKey(event) + "_StartDate")))
        SPrefs::DeleteKey(openOnceKey(event));
    return SPrefs::HasKey(openOnceKey(event));
}

int CheckEventActivateDeActivate::GetClaimedValue(const std::string& event, int slot) {
    return SPrefs::GetInt(claimKey(event, slot));
}

void CheckEventActivateDeActivate::SetClaimedValue(const std::string& event, int slot, int value) {
    SPrefs::SetInt(claimKey(event, slot), value);
    SPrefs::SetString(claimDateKey(event, slot, value), std::to_string(GameUtilities::Now().midnight().ticks));
}

int CheckEventActivateDeActivate::GetRank(const std::string& event) { return SPrefs::GetInt(event + "_Rank"); }
void CheckEventActivateDeActivate::SetRank(const std::string& event, int rank) {
    SPrefs::SetInt(event + "_Rank", rank);
}

void CheckEventActivateDeActivate::SetRunningStatus(const std::string& event, bool isActive) {
    SPrefs::SetString("IsCurretlyRunning" + event, isActive ? "Yes" : "No");
}

void CheckEventActivateDeActivate::DeleteEventKeys(const std::string& event, bool isDeleteClaimedrewards,
                                                   bool hasDeleteRecord) {
    for (const char* key : {"_Score", "_LastupdateDate", "_IsOpenOnce", "_StartLvl"}) SPrefs::DeleteKey(event + key);
    SPrefs::DeleteKey("IsCurretlyRunning" + event);
    if (isDeleteClaimedrewards) {
        for (int slot = 0; slot < ClaimSlots; slot++) {
            SPrefs::DeleteKey(claimKey(event, slot));
            for (int value = 0; value < ClaimStates; value++) SPrefs::DeleteKey(claimDateKey(event, slot, value));
        }
        SPrefs::DeleteKey(event + "_Rank");
    }
    if (hasDeleteRecord)
        for (const char* key : {"_LvlGrp", "_Record", "_LastRecordStoredDate"}) SPrefs::DeleteKey(event + key);
}

}  // namespace vantorel
