/*
 * Answers whether an event is unlocked and running, and manages what the save holds about it. The
 * answers come from the calendar's rows in memory, while saveCalendar only writes copies of them.
 * Saved stamps are tied to a run: CheckEvent_LastupdateTime decides whether a stamp still belongs
 * to the current one. Save keys are built from the event's key, so writing and deleting must build
 * them in the same way.
 */
#include "events/framework/check_event_activate_deactivate.h"

#include "core/game_utilities.h"
#include "core/store/sprefs.h"
#include "core/time/time_rules.h"
#include "events/framework/calendar.h"

namespace vantorel {
namespace {

using Calendar = EventCalender_GoogleSheet;

// These bound the deletion in DeleteEventKeys, which clears 5 claim keys and 5 * 3 = 15 date keys
// for an event. A slot or value beyond them would stay in the save.
constexpr int ClaimSlots = 5, ClaimStates = 3;

/// Saves either weekdays or dates, and the length of the window.
void saveWindow(const std::string& event, const Calendar& calendar) {
    const std::string first = event + "_StartDate", last = event + "_EndDate";
    const std::string firstWeekDay = event + "_StartWeekDay", lastWeekDay = event + "_EndWeekDay";
    const auto window = windowAround(calendar, GameUtilities::Now());
    if (calendar.timerType == TimerType::Weekly) {
        SPrefs::SetString(firstWeekDay, nameOf(calendar.StartDay));
        SPrefs::SetString(lastWeekDay, nameOf(calendar.EndDay));
        // Removes the other kind of window, so a row that reschedule has made weekly doesn't keep
        // its old dates beside the weekdays.
        SPrefs::DeleteKey(first);
        SPrefs::DeleteKey(last);
    } else {
        SPrefs::SetInt(first, window ? window->start.day() : calendar.StartDate);
        // The window's end is the day after the last one, so a window that ends on the 13th saves
        // 12. Without a window around now, the row's own dates are saved.
        SPrefs::SetInt(last, window ? (window->end - Span::days(1)).day() : calendar.EndDate);
        SPrefs::DeleteKey(firstWeekDay);
        SPrefs::DeleteKey(lastWeekDay);
    }
    // If there is no window now, an interval saved earlier stays.
    if (window && calendar.timerType != TimerType::MoreThanOneDay)
        SPrefs::SetInt(event + "_EventInterval", window->days());
}

std::string claimKey(const std::string& event, int slot) { return event + "_IsClaimed" + std::to_string(slot); }
std::string claimDateKey(const std::string& event, int slot, int value) {
    return claimKey(event, slot) + "_LastClaimedDate" + std::to_string(value);
}
std::string openOnceKey(const std::string& event) { return event + "_IsOpenOnce"; }

// Text that holds no number gives 0, which CheckEvent_LastupdateTime takes as no stamp.
int64_t storedTicks(const std::string& key) { return numberIn<int64_t>(SPrefs::GetString(key)).value_or(0); }

}  // namespace

// ---- whether an event runs

bool CheckEventActivateDeActivate::IsEventUnlockedAndActive(const std::string& event) {
    if (!IsEventUnlocked(event) || !IsEventActive(event)) return false;
    // Priority 0 needs only the calendar. Any other priority also needs the activation service to
    // agree.
    return getCalendar(event).Priority == 0 || service<EventActivation>().IsEventActivated(event);
}

bool CheckEventActivateDeActivate::IsEventUnlocked(const std::string& event) { return getCalendar(event).IsUnlocked(); }
bool CheckEventActivateDeActivate::IsEventActive(const std::string& event) { return getCalendar(event).IsActive(); }

// Tells whether a stamp in ticks belongs to the current run. What counts as the run depends on the
// timer: the week for weekly events, the month for monthly ones, and otherwise the window around
// now.
bool CheckEventActivateDeActivate::CheckEvent_LastupdateTime(const std::string& event, int64_t stamp) {
    const Calendar& calendar = getCalendar(event);
    const Date now = GameUtilities::Now();
    if (calendar.timerType == TimerType::None || stamp == 0) return false;
    if (calendar.timerType == TimerType::Weekly) return isCurrentWeek(stamp, now);
    // For an event on days 10 to 12, a stamp from the 10th still counts on the 20th of that month.
    // With IsResetInCurrentInterval it counts only while a window around now contains it.
    if (calendar.timerType == TimerType::Monthly && !calendar.IsResetInCurrentInterval)
        return isCurrentMonth(stamp, now);
    const auto window = windowAround(calendar, now);
    return window && window->has(Date{stamp});
}

// ---- the calendar

const Calendar& CheckEventActivateDeActivate::getCalendar(const std::string& event) {
    // Static because the function returns a reference. An unknown key thus acts like an event
    // without a timer that unlocks at 40.
    static const Calendar unknown{.UnlockedAt = 40, .timerType = TimerType::None};
    const CalendarRow* row = state<GameCalendar>().findKey(event);
    return row ? *row : unknown;
}

void CheckEventActivateDeActivate::saveCalendar(const std::string& event) {
    const Calendar& calendar = getCalendar(event);
    SPrefs::SetString(event + "_UnlockedType", nameOf(calendar.unlockedType));
    SPrefs::SetInt(event + "_UnlockedAt", calendar.UnlockedAt);
    SPrefs::SetString(event + "_EndDay", nameOf(calendar.timerType));
    // A MoreThanOneDay event saves its window only while it is active. Between runs the previous
    // values stay in the save.
    if (calendar.timerType == TimerType::Weekly || calendar.timerType == TimerType::Monthly ||
        (calendar.timerType == TimerType::MoreThanOneDay && calendar.IsActive()))
        saveWindow(event, calendar);
    SPrefs::SetBool(event + "_IsResetInCurrentInterval", calendar.IsResetInCurrentInterval);
    SPrefs::SetFloat("ActivateTime_" + event, calendar.ActivateTime);
    SPrefs::SetInt("Priority_" + event, calendar.Priority);
}

// ---- one run of an event

void CheckEventActivateDeActivate::SetIsOpenOnce(const std::string& event) {
    SPrefs::SetBool(openOnceKey(event), true);
    // The time goes beside the flag, because CheckIsOpenOnce accepts the flag only while this
    // stamp belongs to the current run.
    SPrefs::SetString(openOnceKey(event) + "_StartDate", std::to_string(GameUtilities::Now().ticks));
}

bool CheckEventActivateDeActivate::CheckIsOpenOnce(const std::string& event) {
    // This question also changes the save: a flag from an earlier run is deleted here, so the
    // event counts as unopened in its new run. An event without a timer has no current run, so its
    // flag never lasts beyond this call.
    if (!CheckEvent_LastupdateTime(event, storedTicks(openOnceKey(event) + "_StartDate")))
        SPrefs::DeleteKey(openOnceKey(event));
    return SPrefs::HasKey(openOnceKey(event));
}

int CheckEventActivateDeActivate::GetRank(const std::string& event) { return SPrefs::GetInt(event + "_Rank"); }
void CheckEventActivateDeActivate::SetRank(const std::string& event, int rank) {
    SPrefs::SetInt(event + "_Rank", rank);
}

void CheckEventActivateDeActivate::SetRunningStatus(const std::string& event, bool isActive) {
    // DeleteEventKeys uses the same spelling. Changing it in one place would leave the status
    // behind, and changing both would lose track of existing saves.
    SPrefs::SetString("IsCurretlyRunning" + event, isActive ? "Yes" : "No");
}

void CheckEventActivateDeActivate::DeleteEventKeys(const std::string& event, bool isDeleteClaimedrewards,
                                                   bool hasDeleteRecord) {
    // The score and the other marks of a run always go. Claims and rank go only with
    // isDeleteClaimedrewards, and records only with hasDeleteRecord, so a caller can reset a run
    // and keep either.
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
